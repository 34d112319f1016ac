/*
 * Shows a level meter with two needles, drawn as SVG, and the format of the song below. React
 * renders the faces once, while VuMeter turns the needles by setting an attribute on their
 * elements. Samples place the needles and start the ticker, which lets them quiver and fall until
 * they rest. Needles, marks and coloured arcs share the angles of the same scale, so they agree
 * with each other.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import type { Scope } from '../../base/scope';
import { VuShowRoute } from '../../routes/music-routes';
import { valueIn } from '../now-playing/media-report';
import { MusicPlaybackController } from '../playback/music-playback-controller';
import { MeterFrame } from './meter-frame';
import { Needles, needleAngle, scale } from './needles';
import { openMeter, Ticker } from './open-meter';

/** The two needles, turned by hand: nothing else of the page moves. */
class VuMeter {
  /**
   * The view fills these in after mounting; show skips a side that is still null.
   */
  readonly needles: { left: SVGGElement | null; right: SVGGElement | null } = {
    left: null,
    right: null,
  };
  readonly #levels = new Needles();

  constructor(
    readonly player: MusicPlaybackController,
    scope: Scope,
  ) {
    // Moves the levels first and shows them after, so the last tick before the timer stops also
    // puts the needles at their resting place.
    const ticker = new Ticker(() => {
      const isStill = this.#levels.tick(performance.now());
      this.show();
      return isStill;
    }, scope);
    scope.add(
      player.vuLevels.listen((levels) => {
        this.#levels.hear(levels, performance.now());
        ticker.run();
        this.show();
      }),
    );
  }

  show(): void {
    for (const side of ['left', 'right'] as const) {
      // The needle is drawn upright, which the scale calls 90 degrees, so only the difference is
      // turned: 0 decibels stand at 113 and turn it 23 degrees to the right, while -20 turns it 44
      // to the left.
      const turn = needleAngle(this.#levels[side]) - 90;
      this.needles[side]?.setAttribute('transform', `rotate(${turn})`);
    }
  }
}

const VuView = ({ state }: { state: VuMeter }) => {
  const left = useRef<SVGGElement>(null);
  const right = useRef<SVGGElement>(null);
  useEffect(() => {
    // The elements exist only after mounting. Until show runs, the needles stand upright instead
    // of at -20.
    Object.assign(state.needles, { left: left.current, right: right.current });
    state.show();
  }, [state]);
  return (
    <MeterFrame>
      <svg viewBox="0 0 812 375" aria-label="电平表">
        <defs>
          <linearGradient id="vu-face" x2="0" y2="1">
            <stop stopColor="#FFF3D6" />
            <stop offset="1" stopColor="#F2CF8E" />
          </linearGradient>
          <clipPath id="vu-window">
            <rect x="-136" y="-200" width="272" height="200" rx="10" />
          </clipPath>
        </defs>
        <Meter x={238.75} name="LEFT" needle={left} />
        <Meter x={574.47} name="RIGHT" needle={right} />
        <FormatText player={state.player} />
      </svg>
    </MeterFrame>
  );
};

interface MeterProps {
  /** Of the needle's joint, at the lower edge of the face. */
  x: number;
  name: string;
  needle: React.RefObject<SVGGElement | null>;
}

const RADIUS = 128;

/**
 * All coordinates count from the needle's joint, which the translation puts at the lower edge of
 * the face. That lets every rotate turn around the joint without naming a centre. The clip moves
 * along with the group and cuts off the lower half of the round hub.
 */
const Meter = ({ x, name, needle }: MeterProps) => (
  <g transform={`translate(${x} 287)`} clipPath="url(#vu-window)">
    <rect x="-136" y="-200" width="272" height="200" fill="url(#vu-face)" />
    <path d={arc(46, 113)} stroke="#3A2E1E" strokeWidth="2" fill="none" />
    <path d={arc(113, 135)} stroke="#D8321E" strokeWidth="6" fill="none" />
    {scale.map(([mark, angle]) => (
      <g key={mark} transform={`rotate(${angle - 90})`} fill={mark > 0 ? '#D8321E' : '#3A2E1E'}>
        <rect x="-1" y={-RADIUS - 10} width="2" height="10" />
        <text y={-RADIUS - 16} fontSize="12" fontWeight="600" textAnchor="middle">
          {Math.abs(mark)}
        </text>
      </g>
    ))}
    <text y="-62" fontSize="22" fontWeight="700" textAnchor="middle" fill="#3A2E1E">
      VU
    </text>
    <text y="-44" fontSize="9" letterSpacing="2" textAnchor="middle" fill="#3A2E1E">
      {name}
    </text>
    <g ref={needle}>
      <path d={`M-1.6 0L-.6 ${-RADIUS - 8}h1.2L1.6 0z`} fill="#17120B" />
    </g>
    <circle r="16" fill="#17120B" />
  </g>
);

/** A part of the scale's line, in degrees of the needle. */
function arc(from: number, to: number): string {
  // Angles start at the left and run clockwise over the top, and y grows downwards, so both parts
  // are negated: 46 degrees gives about -89 -92, up and to the left.
  const point = (angle: number) => {
    const turn = (angle * Math.PI) / 180;
    return `${-Math.cos(turn) * RADIUS} ${-Math.sin(turn) * RADIUS}`;
  };
  // The flags 0 and 1 choose the short way round, clockwise. That holds for parts below 180
  // degrees; the two in use span 67 and 22.
  return `M${point(from)}A${RADIUS} ${RADIUS} 0 0 1 ${point(to)}`;
}

/**
 * An observer of its own, so a new report renders only this line again and leaves the meters
 * alone.
 */
const FormatText = observer(({ player }: { player: MusicPlaybackController }) => {
  const report = player.state.rawInform ?? '';
  // A value that is missing or empty drops out together with its separator; with neither known,
  // the line shows two dashes.
  const known = [valueIn(report, 'format'), valueIn(report, 'sampling rate')].filter(Boolean);
  return (
    <text x="406" y="353" fontSize="14" textAnchor="middle" fill="#fff" fillOpacity=".6">
      {known.join(' | ') || '--'}
    </text>
  );
});

export const VUShowPage = definePage(VuShowRoute, {
  createState({ scope }) {
    const player = locator.get(MusicPlaybackController);
    const refusal = 'VU表需要录音权限来分析播放中的音频';
    inBackground(openMeter({ player, scope, refusal }));
    return new VuMeter(player, scope);
  },
  view: VuView,
  isDarkAtTop: () => true,
});
