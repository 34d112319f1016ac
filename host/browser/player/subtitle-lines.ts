import type { Cue } from '../../player/subtitle-text';
import { element } from '../element';

/** The words at the lower edge of the picture, wherever that lies on the screen. */
export class SubtitleLines {
  readonly element = element('div', {});
  /** The browser keeps the time; the drawing is ours, because its own lies below the controls. */
  #track: TextTrack | null = null;

  constructor(private readonly video: HTMLVideoElement) {
    this.element.className = 'subtitle';
    video.addEventListener('resize', () => {
      const { videoWidth, videoHeight } = video;
      if (videoWidth) this.element.style.setProperty('--ratio', String(videoHeight / videoWidth));
    });
  }

  /** Replaces what was shown before; without any nothing is. */
  show(cues: readonly Cue[]): void {
    if (this.#track) {
      this.#track.oncuechange = null;
      this.#track.mode = 'disabled';
    }
    this.#track = null;
    this.element.replaceChildren();
    if (cues.length === 0) return;
    const track = this.video.addTextTrack('metadata');
    track.mode = 'hidden';
    for (const { from, to, text } of cues) track.addCue(new VTTCue(from / 1000, to / 1000, text));
    track.oncuechange = () => this.#draw(track);
    this.#track = track;
  }

  #draw({ activeCues }: TextTrack): void {
    const lines = [...(activeCues ?? [])].map((cue) => element('p', {}, (cue as VTTCue).text));
    this.element.replaceChildren(...lines);
  }
}
