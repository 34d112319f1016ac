/*
 * Turns subtitle files into tracks of the video with a menu to choose from, and shows a button
 * while the film is in a part that can be skipped. The constructor wires up the buttons; `offer`
 * then supplies the skips immediately and the tracks once every file has been fetched or given up.
 */
import { element } from '../element';
import { icon } from './icons';
import { toWebVtt } from './subtitle-text';

export interface OfferedExtras {
  readonly subtitles: readonly { label: string; format: string; address: string }[];
  /** Times are in milliseconds; `to` null is the end. */
  readonly skips: readonly { label: string; from: number; to: number | null }[];
}

/** Subtitles over the film, and a way past intro and credits. */
export class FilmExtras {
  readonly menuButton = element('button', {});
  readonly skipButton = element('button', {});
  readonly #choices = element('div', {});
  #skips: OfferedExtras['skips'] = [];

  constructor(
    private readonly video: HTMLVideoElement,
    seek: (seconds: number) => void,
  ) {
    const { menuButton, skipButton } = this;
    menuButton.className = 'menu';
    menuButton.innerHTML = icon('subtitles');
    menuButton.setAttribute('aria-label', '字幕');
    menuButton.hidden = true;
    menuButton.addEventListener('click', () => {
      this.#choices.hidden = !this.#choices.hidden;
    });
    this.#choices.className = 'choices';
    this.#choices.setAttribute('role', 'menu');
    this.#choices.hidden = true;
    skipButton.className = 'skip';
    skipButton.hidden = true;
    skipButton.addEventListener('click', () => {
      const skip = this.#skipNow();
      if (skip) seek(skip.to === null ? video.duration : skip.to / 1000);
    });
    video.addEventListener('timeupdate', () => {
      const skip = this.#skipNow();
      skipButton.hidden = !skip;
      if (skip) skipButton.textContent = skip.label;
    });
  }

  async offer({ subtitles, skips }: OfferedExtras): Promise<void> {
    // Set before the files are awaited, so skipping works while they load and also when none can
    // be read.
    this.#skips = skips;
    const tracks = await Promise.all(subtitles.map(loadTrack));
    const readable = tracks.filter((track) => track !== null);
    if (readable.length === 0) return;
    // Cues exist only after a track has loaded, and it loads only once `#choose` has enabled it.
    for (const track of readable) track.addEventListener('load', () => this.#place(track.track));
    this.video.append(...readable);
    // `after` does nothing for an element without a parent, so `menuButton` must already be in the
    // page.
    this.menuButton.after(this.#choices);
    this.menuButton.hidden = false;
    this.#choose(readable[0]!.track);
  }

  #choose(chosen: TextTrack | null): void {
    const tracks = [...this.video.textTracks];
    // With null no track matches, and all are switched off.
    for (const track of tracks) track.mode = track === chosen ? 'showing' : 'disabled';
    this.#choices.hidden = true;
    this.#choices.replaceChildren(
      ...[null, ...tracks].map((track) => {
        const choice = element('button', {}, track?.label ?? '关闭字幕');
        choice.setAttribute('role', 'menuitemradio');
        choice.setAttribute('aria-checked', `${track === chosen}`);
        choice.addEventListener('click', () => this.#choose(track));
        return choice;
      }),
    );
  }

  /** On a phone held upright there is more room below the picture than in it. */
  #place({ cues }: TextTrack): void {
    const { videoWidth, videoHeight, clientWidth, clientHeight } = this.video;
    // The share of the element's height that the picture fills at full width. A 1920×1080 film in
    // 400×800 is 225 high, about 0.28; centred, it ends near 64%, so the text goes to about 66%.
    const height = Math.min(1, (clientWidth * videoHeight) / videoWidth / clientHeight);
    const line = height < 0.7 ? 50 + height * 50 + 2 : 84;
    for (const cue of (cues ?? []) as unknown as Iterable<VTTCue>) {
      // Makes `line` a percentage of the height instead of a line number.
      cue.snapToLines = false;
      cue.line = line;
    }
  }

  #skipNow() {
    const { currentTime, duration } = this.video;
    const now = currentTime * 1000;
    // Ends half a second early: a part up to 90000 counts until 89500. While the duration is NaN,
    // a part without an end never matches.
    return this.#skips.find(({ from, to }) => now >= from && now < (to ?? duration * 1000) - 500);
  }
}

/** Null when the file cannot be had, or holds no text. */
async function loadTrack({ label, format, address }: OfferedExtras['subtitles'][number]) {
  const answer = await fetch(address).catch(() => null);
  const text = answer?.ok ? toWebVtt(await answer.text(), format) : null;
  if (text === null) return null;
  const track = element('track', {});
  track.kind = 'subtitles';
  track.label = label;
  track.src = URL.createObjectURL(new Blob([text], { type: 'text/vtt' }));
  return track;
}
