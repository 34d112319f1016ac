/** The bands of the spectrum in hertz, one octave and a half apart at most. */
const BANDS = [
  50, 69, 94, 129, 176, 241, 331, 453, 620, 850, 1200, 1600, 2200, 3000, 4100, 5600, 7700, 11000,
  14000, 20000,
];

/** 25 samples a second: the meters draw 20. */
const PACE = 40;

/** Decibels that a full band and an empty one stand for. */
const LOUD = -20;
const QUIET = -90;

type Report = (event: string, values: object) => void;

/** Measures the sound of an audio element: how loud both sides are, and each band. */
export class SoundMeter {
  #context: AudioContext | null = null;
  #sides: AnalyserNode[] = [];
  #whole: AnalyserNode | null = null;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly audio: HTMLAudioElement,
    private readonly report: Report,
  ) {}

  enable(enabled: boolean): void {
    clearInterval(this.#timer);
    if (!enabled) return;
    this.#context ??= this.#connect();
    void this.#context.resume();
    this.#timer = setInterval(() => !this.audio.paused && this.#measure(), PACE);
  }

  /** From then on the sound goes through here on its way to the speaker. */
  #connect(): AudioContext {
    const context = new AudioContext();
    const source = context.createMediaElementSource(this.audio);
    // A song with one channel sounds on both sides.
    const both = new GainNode(context, { channelCount: 2, channelCountMode: 'explicit' });
    const splitter = context.createChannelSplitter(2);
    source.connect(context.destination);
    source.connect(both).connect(splitter);
    this.#sides = [0, 1].map((side) => {
      const analyser = new AnalyserNode(context, { fftSize: 2048 });
      splitter.connect(analyser, side);
      return analyser;
    });
    this.#whole = new AnalyserNode(context, { fftSize: 4096, smoothingTimeConstant: 0.5 });
    source.connect(this.#whole);
    return context;
  }

  #measure(): void {
    const [left = -100, right = -100] = this.#sides.map(loudness);
    this.report('vu', { left, right });
    if (this.#whole) this.report('spectrum', { bands: bandHeights(this.#whole) });
  }
}

/** Music stays far below full level most of the time: 0 on the meter stands 9 dB below it. */
const HEADROOM = 9;

function loudness(analyser: AnalyserNode): number {
  const samples = new Float32Array(analyser.fftSize);
  analyser.getFloatTimeDomainData(samples);
  const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
  return power > 0 ? Math.max(-100, 10 * Math.log10(power) + HEADROOM) : -100;
}

/** The loudest part of each band, from 0 to 1. */
function bandHeights(analyser: AnalyserNode): number[] {
  const levels = new Float32Array(analyser.frequencyBinCount);
  analyser.getFloatFrequencyData(levels);
  const width = analyser.context.sampleRate / analyser.fftSize;
  let from = 1;
  return BANDS.map((band, index) => {
    const edge = Math.sqrt(band * (BANDS[index + 1] ?? 22_000));
    const to = Math.max(from + 1, Math.round(edge / width));
    const loudest = Math.max(QUIET, ...levels.subarray(from, to));
    from = Math.min(to, levels.length - 1);
    return Math.min(1, Math.max(0, (loudest - QUIET) / (LOUD - QUIET)));
  });
}
