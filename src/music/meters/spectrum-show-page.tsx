/*
 * Shows the live spectrum on a canvas, outside React's rendering. Samples from the player raise
 * the levels and start the ticker, which lowers them again and redraws until all is at rest. The
 * page's scope holds the subscriptions and the ticker, so they end with it. The view's one task is
 * to hand over a prepared brush.
 */
import { useEffect, useRef } from 'react';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import type { Scope } from '../../base/scope';
import { SpectrumShowRoute } from '../../routes/music-routes';
import { MusicPlaybackController } from '../playback/music-playback-controller';
import { drawSpectrum, HEIGHT, WIDTH } from './draw-spectrum';
import { MeterFrame } from './meter-frame';
import { openMeter, Ticker } from './open-meter';
import { SpectrumLevels } from './spectrum-levels';

/** Follows the sound and draws it, each time anew. */
class Spectrum {
  /**
   * Null until the view's effect has run; draw does nothing before that, though samples already
   * count.
   */
  brush: CanvasRenderingContext2D | null = null;
  readonly #levels = new SpectrumLevels();

  constructor(player: MusicPlaybackController, scope: Scope) {
    const ticker = new Ticker(() => {
      const isStill = this.#levels.tick(performance.now());
      this.draw();
      return isStill;
    }, scope);
    const show = () => {
      // Does nothing while the ticker runs. After a rest it has to be started again, or the
      // columns would stay up once the samples stop.
      ticker.run();
      this.draw();
    };
    scope.add(
      player.spectrum.listen((bands) => {
        this.#levels.hearSpectrum(bands, performance.now());
        show();
      }),
    );
    scope.add(
      player.vuLevels.listen((levels) => {
        this.#levels.hearLevels(levels, performance.now());
        show();
      }),
    );
  }

  draw(): void {
    if (this.brush) drawSpectrum(this.brush, this.#levels);
  }
}

const SpectrumView = ({ state }: { state: Spectrum }) => {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const { current } = canvas;
    const brush = current!.getContext('2d')!;
    // Sharp on screens with several dots to a pixel.
    const scale = 2;
    // Setting the width or height resets the context, so the scale has to come after both.
    current!.width = WIDTH * scale;
    current!.height = HEIGHT * scale;
    brush.scale(scale, scale);
    state.brush = brush;
    // Shows the empty picture at once, without waiting for a first sample.
    state.draw();
  }, [state]);
  return (
    <MeterFrame>
      <canvas ref={canvas} aria-label="频谱" />
    </MeterFrame>
  );
};

export const SpectrumShowPage = definePage(SpectrumShowRoute, {
  createState({ scope }) {
    const player = locator.get(MusicPlaybackController);
    const refusal = '频谱需要录音权限来分析播放中的音频';
    inBackground(openMeter({ player, scope, refusal }));
    return new Spectrum(player, scope);
  },
  view: SpectrumView,
  isDarkAtTop: () => true,
});
