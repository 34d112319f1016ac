import type { Scope } from '../../base/scope';

/** How much of the picture's shorter side is looked at: the window, and a little around it. */
const SEEN = 0.6;
/** Enough for a code that fills the window, and quick on a phone. */
const SIDE = 480;

/** The camera at the phone's back, as the web view gives it. It is off when the scope closes. */
export class Camera {
  readonly #track: MediaStreamTrack;
  #isLit = false;

  private constructor(readonly stream: MediaStream) {
    this.#track = stream.getVideoTracks()[0]!;
  }

  static async open(scope: Scope): Promise<Camera> {
    const size = { width: { ideal: 1280 }, height: { ideal: 720 } };
    const stream = await navigator.mediaDevices.getUserMedia({
      video: { facingMode: 'environment', ...size },
    });
    scope.add(() => stream.getTracks().forEach((track) => track.stop()));
    return new Camera(stream);
  }

  /** False where the camera has no light. */
  async toggleTorch(): Promise<boolean> {
    const torch = !this.#isLit;
    const abilities = this.#track.getCapabilities() as { torch?: boolean };
    if (!abilities.torch) return false;
    await this.#track.applyConstraints({ advanced: [{ torch } as MediaTrackConstraintSet] });
    this.#isLit = torch;
    return true;
  }
}

/** What the middle of the picture shows now; null before there is one. */
export function middleOf(video: HTMLVideoElement): ImageData | null {
  const { videoWidth: width, videoHeight: height } = video;
  if (width === 0) return null;
  const seen = Math.min(width, height) * SEEN;
  const context = new OffscreenCanvas(SIDE, SIDE).getContext('2d', { willReadFrequently: true })!;
  context.drawImage(video, (width - seen) / 2, (height - seen) / 2, seen, seen, 0, 0, SIDE, SIDE);
  return context.getImageData(0, 0, SIDE, SIDE);
}
