/*
 * These tests check avatar artwork by its geometry instead of by rendered images. `readPath`
 * parses path data strictly and samples points along each segment, from which it derives the
 * bounds and command counts that most tests compare with fixed tables. The mascot test goes
 * further and sends the sampled points through the limb and body poses to see how far they leave
 * the resting square. The last test covers how organic outlines depend on their seed.
 */
import { lightTokens } from '../appearance/tokens';
import { wembletAvatarArt } from './classicAvatarArt';
import { HERITAGE_AVATAR_DESIGNS, type HeritageAvatarLayer } from './heritageAvatarArt';
import { avatarIdentitySeed, organicAvatarPath } from './index';
import {
  LOGO_AVATAR_BODY_Y,
  LOGO_BODY_PATH,
  LOGO_LEFT_HAND_PATH,
  LOGO_RIGHT_HAND_PATH,
  MASCOT_OVERHANG,
} from './logoAvatarBody';
import { limbAngle, livelyBody, type PartPose, turnedPart } from './logoAvatarPoses';
import { WEMBLET_AVATAR_NAMES } from './mascotAvatars';
import { mascotDesign } from './mascotDesign';
import { SHIPPED_BOT_AVATAR_SHAPES } from './shippedAvatarShapes';

type Point = [x: number, y: number];
type Bounds = [left: number, top: number, right: number, bottom: number];
/**
 * The number of values that each command takes. Only absolute commands are listed, so a relative
 * one such as `l` is rejected.
 */
const VALUES = { M: 2, L: 2, H: 1, V: 1, Q: 4, C: 6, A: 7, Z: 0 };

/** Parses a path as strictly as the platforms do. Throws if one of them would render nothing. */
function readPath(path: string) {
  const points: Point[] = [];
  const commands: string[] = [];
  let from: Point = [0, 0];
  for (const [text, command = '', rest = ''] of path.matchAll(/([a-z])([^a-z]*)/gi)) {
    // Values must be separated by exactly one space, with none next to the command. In "M 1 2" the
    // leading space yields an empty third value, so the count is wrong and the path is rejected.
    const values = rest === '' ? [] : rest.split(' ').map(Number);
    // An exponent is rejected as well: the "e" of "1e-7" is matched as a command of its own, which
    // has no entry in the table.
    const expected = VALUES[command as keyof typeof VALUES];
    if (values.length !== expected || !values.every(Number.isFinite)) throw new Error(text);
    // `M` is required at the start and after each `Z`, and forbidden anywhere else. With the check
    // after the loop, this means that every shape is closed.
    if ((commands.length === 0 || commands.at(-1) === 'Z') !== (command === 'M')) {
      throw new Error(`${text} after ${commands.at(-1)}`);
    }
    commands.push(command);
    if (command === 'Z') continue;
    const [x, y] = [values.at(-2), values.at(-1)] as Point;
    // `H` and `V` have a single value, which ends up in `y`. For `H` it is really the new x, and
    // the other coordinate is kept from the previous point.
    const to: Point = command === 'H' ? [y, from[1]] : command === 'V' ? [from[0], y] : [x, y];
    // 1/64 is exact in binary, so `t` reaches 1 without rounding and the end point is included.
    // That makes 65 points per command. Between them a curve may bulge slightly further than the
    // bounds tell.
    for (let t = 0; t <= 1; t += 1 / 64) points.push(along(command, from, values, to, t));
    from = to;
  }
  if (commands.at(-1) !== 'Z') throw new Error('A shape is open');
  const xs = points.map(([x]) => x);
  const ys = points.map(([, y]) => y);
  const bounds: Bounds = [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
  const count = (wanted: string) => commands.filter((command) => command === wanted).length;
  return { bounds, count, points };
}

function along(command: string, from: Point, v: number[], to: Point, t: number): Point {
  const at = (axis: 0 | 1): number => {
    const [a, b] = [from[axis], to[axis]];
    const u = 1 - t;
    // A move draws nothing, so it contributes its target only and not the way there.
    if (command === 'M') return b;
    if (command === 'Q') return u * u * a + 2 * u * t * v[axis]! + t * t * b;
    if (command === 'C') {
      return u ** 3 * a + 3 * u * u * t * v[axis]! + 3 * u * t * t * v[axis + 2]! + t ** 3 * b;
    }
    // `L`, `H` and `V` are all straight lines here, since the caller has already completed their
    // end points.
    return a + (b - a) * t;
  };
  return command === 'A' ? alongArc(from, v, to, t) : [at(0), at(1)];
}

function alongArc([x1, y1]: Point, v: number[], [x2, y2]: Point, t: number): Point {
  const [rx, ry, degrees, large, sweep] = v as [number, number, number, number, number];
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
  // Transforms the ellipse to the unit circle. If it is too small for the arc, it is scaled up.
  const flat = (x: number, y: number): Point => [
    (x * cos + y * sin) / rx,
    (y * cos - x * sin) / ry,
  ];
  const [[ax, ay], [bx, by]] = [flat(x1, y1), flat(x2, y2)];
  // Half the distance between the end points on the unit circle. Above 1, no unit circle can reach
  // both, so the radius grows to fit.
  const half = Math.hypot(bx - ax, by - ay) / 2;
  const radius = Math.max(1, half);
  // Two circles pass through both points, and the flags choose the center. The factor is relative
  // to the chord length: for a half chord of 0.6 the center is 0.8 away, and 0.8 / 1.2 gives
  // 0.667.
  const away = (Math.sqrt(radius ** 2 - half ** 2) / (2 * half)) * (large === sweep ? -1 : 1);
  const cx = (ax + bx) / 2 - (by - ay) * away;
  const cy = (ay + by) / 2 + (bx - ax) * away;
  const start = Math.atan2(ay - cy, ax - cx);
  let turn = Math.atan2(by - cy, bx - cx) - start;
  // The difference of two angles can have the wrong sign for the drawing direction. From 170° to
  // -170° it is -340°, which becomes 20° with `sweep` and stays as it is without.
  if (sweep && turn < 0) turn += 2 * Math.PI;
  if (!sweep && turn > 0) turn -= 2 * Math.PI;
  // The center is still in unit circle coordinates, so it is scaled together with the offset. The
  // rotation is undone last, in the reverse order of `flat`.
  const x = (cx + radius * Math.cos(start + turn * t)) * rx;
  const y = (cy + radius * Math.sin(start + turn * t)) * ry;
  return [x * cos - y * sin, x * sin + y * cos];
}

const boundsOf = (path: string) => readPath(path).bounds;
const isWithin = ([left, top, right, bottom]: Bounds, [x1, y1, x2, y2]: Bounds) =>
  left >= x1 - 0.6 && top >= y1 - 0.6 && right <= x2 + 0.6 && bottom <= y2 + 0.6;

test('the plain body extends beyond the view box', () => {
  const [left, top, right, bottom] = boundsOf(LOGO_BODY_PATH);
  expect([left, right, bottom]).toEqual([-8, 108, 108]);
  // The top lies on a curve between sampled points, so it gets a tolerance of 0.05, while the
  // other edges are met exactly.
  expect(top).toBeCloseTo(4.183, 1);
  expect(boundsOf(LOGO_LEFT_HAND_PATH)[0]).toBe(-2);
  expect(boundsOf(LOGO_RIGHT_HAND_PATH)[2]).toBe(102);
});

// biome-ignore format: a table
const CLASSIC_PLACES: [field: 'gills' | 'gillDetail' | 'crest' | 'shade' | 'face' | 'faceDetail' | 'blush' | 'detail', place: Bounds][] = [
  ['gills', [2, 5, 33, 61]], ['gillDetail', [2, 5, 33, 61]], ['crest', [36, 4, 65, 22]], ['shade', [27, 45, 73, 78]],
  ['face', [17, 14, 83, 77]], ['faceDetail', [29, 18, 71, 75]], ['blush', [22.5, 20, 77.5, 68]], ['detail', [20, 29, 80, 61]],
];

test.each([
  ['Pemsa', 0, 'right'],
  ['Brisa', 1, 'left'],
  ['Nopal', 2, 'right'],
  ['Chispa', 3, 'right'],
  ['Nube', 4, 'left'],
  ['Eco', 5, 'right'],
])('the parts of %s are within their bounds', (_, variant, tailSide) => {
  const art = wembletAvatarArt('', variant);
  // Collects all misplaced fields, so that a failure names each of them and not just the first.
  const misplaced = CLASSIC_PLACES.filter(
    ([field, place]) => !isWithin(boundsOf(art[field]), place),
  );
  expect(misplaced).toEqual([]);
  // Each closed shape ends with one `Z`, so this counts the separate gills.
  expect(readPath(art.gills).count('Z')).toBe(3);
  expect(readPath(art.gillDetail).count('Z')).toBe(3);
  expect(readPath(art.tail).count('Z')).toBe(1);
  // Left and right are mirrored at x = 50: the range 56 to 95 becomes 5 to 44, the pivot 60
  // becomes 40, and the direction changes its sign.
  const [place, direction, pivot]: [Bounds, number, Point] =
    tailSide === 'right' ? [[56, 50, 95, 81], 1, [60, 72]] : [[5, 49, 44, 81], -1, [40, 72]];
  expect(isWithin(boundsOf(art.tail), place)).toBe(true);
  expect(art).toMatchObject({ tailDirection: direction, tailPivot: pivot, crestPivot: [50, 18] });
});

test.each([
  ['Guerrero mexica', 'tail 2, crest 3, wing 3, still 12, jaw 2, still 1, wing 4'],
  ['Guerrero jaguar', 'tail 3, wing 4, crest 4, still 9, jaw 2'],
  ['Águila', 'wing 6, crest 2, still 9, jaw 4'],
  ['Quetzalcóatl', 'tail 3, crest 3, wing 4, still 5, jaw 4'],
  ['Xiuhcóatl', 'tail 2, crest 3, wing 4, still 5, jaw 5'],
  ['Guardiana de obsidiana', 'tail 2, crest 3, wing 4, still 7, jaw 1'],
  ['Kukulkán', 'tail 2, crest 4, wing 4, still 5, jaw 3'],
  ['Guardián de jade', 'tail 2, crest 3, wing 4, still 7, jaw 2'],
  ['Jaguar de la selva', 'tail 3, crest 4, wing 4, still 5, jaw 2'],
  ['Guacamaya', 'tail 2, crest 3, wing 4, still 6, jaw 4'],
  ['Ceiba', 'tail 2, crest 3, wing 4, still 5, jaw 1'],
  ['Dragón del cenote', 'tail 3, crest 2, wing 4, still 5, jaw 3'],
])('the layers of %s have the right order and rotation', (name, groups) => {
  const { layers } = HERITAGE_AVATAR_DESIGNS.find((design) => design.name === name)!;
  // Counts consecutive layers with the same motion instead of totals. A layer that moves to
  // another place in the stack therefore changes the text, even if the totals stay equal.
  const counts: [string, number][] = [];
  for (const { motion = 'still' } of layers) {
    const last = counts.at(-1);
    if (last?.[0] === motion) last[1]++;
    else counts.push([motion, 1]);
  }
  expect(counts.map((group) => group.join(' ')).join(', ')).toBe(groups);

  for (const { path, motion, pivot, direction } of layers) {
    const [left, top, right, bottom] = boundsOf(path);
    expect(isWithin([left, top, right, bottom], [0, 0, 100, 82])).toBe(true);
    if (!motion) continue;
    // The parts of a pair are mirrored, so one of them rotates in the opposite direction.
    const isRight = pivot[0] > 50;
    // Wings and crests are mirrored on the right, tails on the left. A jaw is never mirrored, and
    // a pivot at exactly 50 counts as left.
    const isMirrored =
      motion === 'wing' || motion === 'crest' ? isRight : motion === 'tail' && !isRight;
    // The layers that turn around this pivot are an exception and keep the default direction on
    // either side.
    const isShield = name === 'Guerrero mexica' && pivot[1] === 68;
    expect([path, direction]).toEqual([path, isMirrored && !isShield ? -1 : undefined]);
  }
});

// biome-ignore format: a table
test.each([
  ['squircle', 'C', 128, [0.05, 0.05, 228.49, 228.49]],
  ['tablet', 'C', 4, [0.27, 40.27, 228.27, 188.27]],
  ['pebble', 'C', 128, [0.05, 10.56, 228.48, 217.98]],
  ['blob', 'C', 12, [0, 16, 228.541, 212]],
  ['cloud', 'C', 160, [0.1, 22.53, 228.46, 206.04]],
  ['hex', 'Q', 6, [10.81, 0.05, 217.73, 228.49]],
] as const)('the %s has the expected outline', (shape, command, segments, place) => {
  const { bounds, count } = readPath(SHIPPED_BOT_AVATAR_SHAPES[shape]);
  expect(count(command)).toBe(segments);
  // Each edge may deviate by less than 0.06, which is much stricter than `isWithin` and also fails
  // if a shape becomes too small.
  expect(bounds.map((edge, i) => Math.abs(edge - place[i]!) < 0.06)).not.toContain(false);
});

// biome-ignore format: a table
test.each([
  [0, 88], [1, 56], [2, 52], [3, 80], [4, 72], [5, 64], [6, 56], [7, 56], [8, 48], [9, 56],
])('organic family %i has %i segments', (family, segments) => {
  const path = organicAvatarPath(family + 350);
  const { bounds, count } = readPath(path);
  expect(count('C')).toBe(segments);
  expect(isWithin(bounds, [-60, -60, 60, 60])).toBe(true);
  // Numbers must be in their shortest form. This rejects "-0", trailing zeros as in "1.50", and
  // exponents, but accepts "-0.5", "1.05" and "10".
  expect(path).not.toMatch(/-0(?![.\d])|\.\d*0(?!\d)|e/);
});

/** The distance of a point outside of the rounded square that a mascot fills at rest. */
function beyondPlate([x, y]: Point): number {
  const [dx, dy] = [Math.abs(x - 50) - 27, Math.abs(y - 50) - 27];
  // The square spans 0 to 100 with a corner radius of 23. The point (104, 50) is 4 outside, and
  // the sharp corner (100, 100) is about 9.5 outside. Points inside give negative values.
  return dx > 0 && dy > 0 ? Math.hypot(dx, dy) - 23 : Math.max(dx, dy) - 23;
}
const posed = ({ matrix: [a, b, c, d, e, f] }: PartPose, [x, y]: Point): Point => [
  a * x + c * y + e,
  b * x + d * y + f,
];

/**
 * The common form of classic parts and heritage layers. Omitted fields get neutral defaults in the
 * loop below.
 */
interface Limb extends Pick<HeritageAvatarLayer, 'path' | 'motion'> {
  pivot?: readonly [x: number, y: number];
  direction?: 1 | -1;
  strength?: number;
}

test.each(WEMBLET_AVATAR_NAMES.map((name, shapeIndex) => [name, shapeIndex] as const))(
  '%s is not clipped while it moves',
  (name, shapeIndex) => {
    const bot = { identity: name, avatarSet: 'wemblet', shapeIndex };
    const { classic, heritage, personality } = mascotDesign(bot, lightTokens);
    const limbs: readonly Limb[] = classic
      ? [
          {
            motion: 'tail',
            path: classic.tail,
            pivot: classic.tailPivot,
            direction: classic.tailDirection,
          },
          { motion: 'wing', path: classic.gills, pivot: [25, 42], strength: 0.55 },
          { motion: 'crest', path: classic.crest, pivot: classic.crestPivot },
        ]
      : heritage!.design.layers;
    let furthest = 0;
    for (const limb of limbs) {
      if (!limb.motion) continue;
      const { path, motion, pivot = [50, 50], direction = 1, strength = 1 } = limb;
      // Every eighth point is enough to find the extremes, and keeps the work low for 55 moments
      // per limb.
      const points = readPath(path).points.filter((_, at) => at % 8 === 0);
      for (let ms = 0; ms < 20_000; ms += 370) {
        const angle =
          limbAngle(personality!.limbMotions[motion], 'working', ms) * direction * strength;
        const swung = turnedPart(angle, ...pivot);
        for (const point of points) {
          const [x, y] = posed(swung, point);
          // The order matters: the limb first turns around its own pivot, then is shifted to the
          // body's place, and finally follows the body's movement at the same moment.
          const seen = posed(livelyBody(personality!, ms), [x, y + LOGO_AVATAR_BODY_Y]);
          furthest = Math.max(furthest, beyondPlate(seen));
        }
      }
    }
    expect(furthest).toBeLessThan(MASCOT_OVERHANG);
  },
);

test('an organic outline is determined by its seed', () => {
  expect(organicAvatarPath(avatarIdentitySeed(''))).toMatch(/^M-46 20\.24C/);
  expect(organicAvatarPath(1800)).toBe(organicAvatarPath(0));
  // The seeds differ by the number of families tested above, and still must not share an outline.
  expect(organicAvatarPath(10)).not.toBe(organicAvatarPath(0));
});
