/*
 * Builds pictures as strings of SVG shapes, sized to a canvas and coloured from its palette.
 * sceneFor picks a drawing function that suits the genres, and its caller then runs that function
 * with a canvas. The result has no svg element around it, so the caller must supply one of the
 * same width and height. Chance comes in through the random function alone, so the order of its
 * calls is part of the picture: a seeded source repeats a picture until a call is added, dropped
 * or moved. Later shapes cover earlier ones, which is why the scenes put their backgrounds first.
 */
import type { Palette } from './colour';

/** Where and with what a scene is drawn. */
export interface Canvas {
  width: number;
  height: number;
  palette: Palette;
  /**
   * Expected to give values from 0 up to but not including 1, as Math.random does; the ranges in
   * the scenes are worked out on that basis.
   */
  random: () => number;
}

type Scene = (canvas: Canvas) => string;

/**
 * Keeps one decimal: 12.34 becomes 123 and then 12.3. Opacities pass through here too, so they
 * move in steps of a tenth, and 0.26 is written as 0.3.
 */
const round = (value: number) => Math.round(value * 10) / 10;

/** Ridge behind ridge, and a pale disc above them. */
const mountains: Scene = ({ width, height, palette, random }) => {
  const x = besideTitle(width, random);
  const radius = Math.min(width, height) * (0.1 + random() * 0.08);
  const layers = [palette.glow, palette.middle, palette.deep, palette.night];
  const ridges = layers.map((fill, index) => {
    // Each ridge starts lower than the one behind it, at 0.5, 0.61, 0.72 and 0.83 of the height.
    const base = height * (0.5 + index * 0.11);
    const steps = 6 + index * 2;
    const points = Array.from({ length: steps + 1 }, (_, step) => {
      // Odd steps rise 5 to 16 percent of the height above the base, even ones dip up to 3 percent
      // below it. The number of steps is even (6, 8, 10, 12), so both edges of the picture end in
      // a dip. SVG counts y downwards, hence base minus peak.
      const peak = step % 2 ? height * (0.05 + random() * 0.11) : -random() * height * 0.03;
      return `${round((step / steps) * width)},${round(base - peak)}`;
    });
    const opacity = index === 0 ? 0.55 : 0.9;
    return `<path d="M0,${height} L${points.join(' L')} L${width},${height} Z" fill="${fill}" opacity="${opacity}"/>`;
  });
  // The disc goes first so that the ridges can hide its lower part.
  return disc(x, height * 0.3, radius, palette) + ridges.join('');
};

/** A sun going down behind the sea. */
const sea: Scene = ({ width, height, palette, random }) => {
  const horizon = height * 0.56;
  const x = besideTitle(width, random);
  const radius = Math.min(width, height) * 0.2;
  const glints = Array.from({ length: 15 }, (_, index) => {
    // The power of 1.4 crowds the glints near the horizon and spreads them towards the viewer.
    // With a height of 1000 the horizon is at 560, the first glint at 570 and the last, index 14,
    // at about 970.
    const y = horizon + 10 + (index / 15) ** 1.4 * (height - horizon);
    const half = radius * (0.95 - index * 0.035) * (0.45 + random() * 0.55);
    return `<rect x="${round(x - half + (random() - 0.5) * 20)}" y="${round(y)}" width="${round(half * 2)}" height="${round(2.5 + index * 0.45)}" rx="3" fill="${palette.light}" opacity="${round(0.75 - index * 0.035)}"/>`;
  });
  // The sun's centre lies a quarter of its radius above the horizon, so its lower part would show
  // through the translucent water. The clip cuts both the sun and its halo off at the horizon.
  return `<clipPath id="above"><rect width="${width}" height="${round(horizon)}"/></clipPath>
<g clip-path="url(#above)">${disc(x, horizon - radius * 0.25, radius, palette)}</g>
<rect y="${round(horizon)}" width="${width}" height="${round(height - horizon)}" fill="${palette.deep}" opacity=".82"/>
${glints.join('')}`;
};

/** Roofs at night, here and there a window with light. */
const city: Scene = ({ width, height, palette, random }) => {
  const unit = Math.min(width, height);
  const row = (base: number, fill: string, windows: boolean) => {
    let drawn = '';
    // Starts a little outside the left edge. The loop header has no step because x moves on by the
    // random width of each house, at the end of the body.
    for (let x = -unit * 0.02; x < width; ) {
      const w = unit * (0.07 + random() * 0.1);
      const h = height * (0.12 + random() * 0.26);
      const top = base - h;
      // One unit wider than the step to the next house, so that rounding leaves no gap between
      // neighbours.
      drawn += `<rect x="${round(x)}" y="${round(top)}" width="${round(w + 1)}" height="${round(height - top)}" fill="${fill}"/>`;
      // With windows false the condition fails at once, so the back row spends no random numbers
      // on windows.
      for (let y = top + unit * 0.03; windows && y < height * 0.95; y += unit * 0.04) {
        for (let wx = x + unit * 0.014; wx < x + w - unit * 0.02; wx += unit * 0.027) {
          // Leaves about four windows in five dark. A lit one takes a second random number for its
          // opacity.
          if (random() > 0.2) continue;
          drawn += `<rect x="${round(wx)}" y="${round(y)}" width="${round(unit * 0.012)}" height="${round(unit * 0.019)}" fill="${palette.light}" opacity="${round(0.35 + random() * 0.6)}"/>`;
        }
      }
      x += w;
    }
    return drawn;
  };
  return `${disc(besideTitle(width, random), height * 0.24, unit * 0.085, palette)}
<g opacity=".55">${row(height * 0.66, palette.middle, false)}</g>${row(height * 0.8, palette.night, true)}`;
};

/** A ringed planet among stars. */
const space: Scene = ({ width, height, palette, random }) => {
  const unit = Math.min(width, height);
  // The fourth power keeps large stars rare. A random 0.5 gives 0.6 + 0.0625 * 3, rounded to 0.8,
  // while the upper limit is 3.6.
  const stars = Array.from(
    { length: 90 },
    () =>
      `<circle cx="${round(random() * width)}" cy="${round(random() * height)}" r="${round(0.6 + random() ** 4 * 3)}" fill="${palette.light}" opacity="${round(0.3 + random() * 0.7)}"/>`,
  );
  const x = besideTitle(width, random);
  const y = height * 0.42;
  const radius = unit * (0.2 + random() * 0.07);
  const tilt = round(-30 + random() * 20);
  // The same ellipse is drawn twice, each time clipped to one half. The back half comes before the
  // ball and the front half after it, so the ring seems to pass around the planet.
  const ring = (half: string) =>
    `<g clip-path="url(#${half})"><ellipse rx="${round(radius * 1.75)}" ry="${round(radius * 0.36)}" fill="none" stroke="${palette.light}" stroke-width="${round(radius * 0.09)}" opacity=".75"/></g>`;
  // The clip rectangles are measured in the moved and rotated group that uses them, so the cut
  // between the halves tilts with the ring. They reach one unit each way, and the ring at most
  // about half of that.
  return `${stars.join('')}
<clipPath id="back"><rect x="${-unit}" y="${-unit}" width="${unit * 2}" height="${unit}"/></clipPath>
<clipPath id="front"><rect x="${-unit}" width="${unit * 2}" height="${unit}"/></clipPath>
<linearGradient id="ball" x2="1" y2="1"><stop stop-color="${palette.light}"/><stop offset=".45" stop-color="${palette.glow}"/><stop offset="1" stop-color="${palette.night}"/></linearGradient>
<g transform="translate(${round(x)} ${round(y)}) rotate(${tilt})">${ring('back')}<circle r="${round(radius)}" fill="url(#ball)"/>${ring('front')}</g>`;
};

/** Firs in the mist. */
const forest: Scene = ({ width, height, palette, random }) => {
  const unit = Math.min(width, height);
  const layers = [palette.middle, palette.deep, palette.night].map((fill, index) => {
    const base = height * (0.72 + index * 0.13);
    // Nearer layers have fewer and larger trees: on 1600 by 900 the counts are 23, 18 and 12. One
    // more tree than the count is drawn, so that both edges get one.
    const count = Math.round((width / unit) * (13 - index * 3));
    const trees = Array.from({ length: count + 1 }, (_, tree) => {
      const x = (tree / count) * width + (random() - 0.5) * unit * 0.07;
      const h = unit * (0.26 + random() * 0.2) * (1 + index * 0.3);
      const w = h * 0.17;
      // Three overlapping triangles from the tip down, each wider than the last. The lowest ends
      // about 2 percent of the tree's height below the base, inside the strip of ground.
      const boughs = [0, 0.27, 0.52].map((from) => {
        const half = w * (0.45 + from);
        return `M${round(x)},${round(base - h * (1 - from))} l${round(half)},${round(h * (0.42 + from * 0.16))} h${round(-half * 2)} Z`;
      });
      return boughs.join(' ');
    });
    // Trees and ground form one path, so that overlaps do not grow darker where the layer is
    // translucent.
    return `<path d="${trees.join(' ')} M0,${round(base - 6)} H${width} V${height} H0 Z" fill="${fill}" opacity="${[0.5, 0.8, 1][index]}"/>`;
  });
  return disc(besideTitle(width, random), height * 0.3, unit * 0.13, palette) + layers.join('');
};

/** An open door in the dark, and somebody in it. */
const door: Scene = ({ width, height, palette, random }) => {
  const unit = Math.min(width, height);
  const x = besideTitle(width, random);
  const floor = height * 0.62;
  const w = unit * 0.13;
  const h = unit * 0.36;
  const spread = unit * 0.34;
  // The figure's head ends at 1.11 times this above the floor, about 0.69 of the door's height,
  // which leaves light above it.
  const man = h * 0.62;
  return `<rect width="${width}" height="${height}" fill="${palette.night}" opacity=".55"/>
<linearGradient id="floor" x2="0" y2="1"><stop stop-color="${palette.light}" stop-opacity=".85"/><stop offset="1" stop-color="${palette.glow}" stop-opacity="0"/></linearGradient>
<path d="M${round(x - w)},${round(floor)} H${round(x + w)} L${round(x + w + spread)},${height} H${round(x - w - spread)} Z" fill="url(#floor)"/>
<rect x="${round(x - w)}" y="${round(floor - h)}" width="${round(w * 2)}" height="${round(h)}" fill="${palette.light}"/>
<g fill="${palette.night}"><circle cx="${round(x)}" cy="${round(floor - man)}" r="${round(man * 0.11)}"/>
<path d="M${round(x - man * 0.15)},${round(floor - man * 0.82)} q${round(man * 0.15)},${round(-man * 0.1)} ${round(man * 0.3)},0 L${round(x + man * 0.09)},${round(floor)} H${round(x - man * 0.09)} Z"/>
<path d="M${round(x - man * 0.09)},${round(floor)} H${round(x + man * 0.09)} L${round(x + man * 0.42)},${round(floor + man * 0.9)} H${round(x - man * 0.16)} Z" opacity=".5"/></g>`;
};

/** Rings around a light, like those of a stone in water. */
const rings: Scene = ({ width, height, palette, random }) => {
  const x = besideTitle(width, random);
  const y = height * (0.3 + random() * 0.15);
  const step = Math.min(width, height) * 0.095;
  const drawn = Array.from({ length: 9 }, (_, index) => {
    // Counts down from 9 to 1, because the larger rings have to lie beneath the smaller ones. Each
    // larger ring also sits further left and lower, which sets the light off centre.
    const ring = 9 - index;
    const fill = ring % 2 ? palette.glow : palette.deep;
    return `<circle cx="${round(x - ring * step * 0.1)}" cy="${round(y + ring * step * 0.2)}" r="${round(ring * step)}" fill="${fill}" opacity="${round(0.2 + index * 0.06)}"/>`;
  });
  return `${drawn.join('')}<circle cx="${round(x)}" cy="${round(y)}" r="${round(step * 0.62)}" fill="${palette.light}"/>`;
};

/** Wide bands that flow across, like dunes or a tune. */
const bands: Scene = ({ width, height, palette, random }) => {
  const colours = [palette.light, palette.glow, palette.middle, palette.deep, palette.night];
  const bend = height * (0.07 + random() * 0.08);
  return colours
    .map((fill, index) => {
      const y = height * (0.34 + index * 0.115);
      // Added at the left end and taken away at the right, so each band slopes a little in its own
      // way.
      const lift = (random() - 0.5) * bend;
      return `<path d="M0,${round(y + lift)} C${round(width * 0.3)},${round(y - bend)} ${round(width * 0.55)},${round(y + bend * 1.4)} ${width},${round(y - lift - bend * 0.4)} V${height} H0 Z" fill="${fill}" opacity="${[0.5, 0.7, 0.8, 0.9, 1][index]}"/>`;
    })
    .join('');
};

/** Titles run down the left side: what catches the eye keeps to the right. */
function besideTitle(width: number, random: () => number): number {
  // On a width of 1000 this gives 580 up to 780. Each call takes a new random number, so a scene
  // keeps the result and builds everything that must line up on it.
  return width * (0.58 + random() * 0.2);
}

/** A sun or moon with light around it. */
function disc(x: number, y: number, radius: number, { light, glow }: Palette): string {
  // The halo circles are painted before the disc itself, widest first, since they would otherwise
  // veil it.
  const circle = (r: number, fill: string, opacity: number) =>
    `<circle cx="${round(x)}" cy="${round(y)}" r="${round(r)}" fill="${fill}" opacity="${opacity}"/>`;
  return (
    circle(radius * 2.1, glow, 0.14) +
    circle(radius * 1.45, glow, 0.22) +
    circle(radius, light, 0.95)
  );
}

/** Which scenes suit which genres. */
const suiting: [number[], Scene[]][] = [
  [
    [878, 10765],
    [space, rings, city],
  ],
  [
    [27, 53, 9648, 80],
    [door, forest, city],
  ],
  [
    [12, 28, 10759, 37],
    [mountains, bands, sea],
  ],
  [
    [16, 10751, 10762, 14],
    [forest, mountains, rings],
  ],
  [
    [10402, 10764, 99],
    [bands, rings, sea],
  ],
  [
    [36, 10752, 10768],
    [mountains, city],
  ],
];

/**
 * The first row of the table that shares an id with the genres wins, whatever the order of the
 * genres: [28, 878] gets the row of 878. Genres without a row, or none at all, fall back to four
 * general scenes. A random 0.5 among three scenes picks the second.
 */
export function sceneFor(genres: readonly number[], random: () => number): Scene {
  const found = suiting.find(([ids]) => genres.some((genre) => ids.includes(genre)));
  const scenes = found?.[1] ?? [sea, mountains, city, bands];
  return scenes[Math.floor(random() * scenes.length)] ?? sea;
}
