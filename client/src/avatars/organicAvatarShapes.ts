import { avatarIdentitySeed } from './seededChoice';

/** Position and size of an avatar's eyes, in the units of its view box. */
export interface EyeGeometry {
  width: number;
  height: number;
  leftCx: number;
  rightCx: number;
  cy: number;
}

type Point = readonly [x: number, y: number];

export const ORGANIC_AVATAR_VIEWBOX = '-60 -60 120 120';
export const ORGANIC_AVATAR_EYES: EyeGeometry = {
  width: 7,
  height: 24,
  leftCx: -10.5,
  rightCx: 10.5,
  cy: 0,
};

export const ORGANIC_AVATAR_FAMILY_COUNT = 10;
export const ORGANIC_AVATAR_HEART_FAMILY = 6;
const SQUIRCLE_FAMILY = 5;

function around(count: number, pointAt: (angle: number) => Point): readonly Point[] {
  return Array.from({ length: count }, (_, i) => pointAt((2 * Math.PI * i) / count));
}

const petals = (radius: number, depth: number, count: number) => (angle: number) => {
  const r = radius + depth * Math.cos(count * angle);
  return [r * Math.cos(angle), r * Math.sin(angle)] as const;
};

const rootOf = (value: number) => Math.sign(value) * Math.sqrt(Math.abs(value));

// biome-ignore format: one outline per line
const drawOutlines = (): readonly (readonly Point[])[] => [
  // A cloud with a flat base
  [[-43, 22], [-51, 16], [-53, 6], [-49, -4], [-40, -12], [-30, -13], [-27, -24], [-18, -34], [-6, -36], [4, -32], [12, -42], [25, -45], [37, -38], [43, -27], [42, -17], [51, -11], [56, 0], [54, 12], [46, 20], [30, 24], [0, 25], [-29, 25]],
  // A drop, pointing up
  [[0, -52], [12, -35], [28, -17], [39, 2], [42, 21], [34, 38], [19, 49], [0, 52], [-19, 49], [-34, 38], [-42, 21], [-39, 2], [-28, -17], [-12, -35]],
  // A round blob
  [[-42, -23], [-27, -40], [-7, -46], [14, -40], [33, -27], [46, -8], [46, 14], [35, 34], [14, 46], [-8, 46], [-29, 38], [-43, 21], [-48, 0]],
  // Flowers with five and six lobes
  around(40, petals(44, 5, 5)),
  around(36, petals(43, 7, 6)),
  // A squircle
  around(32, (angle) => [46 * rootOf(Math.cos(angle)), 43 * rootOf(Math.sin(angle))]),
  // A heart
  [[0, 48], [-14, 36], [-32, 20], [-45, 0], [-43, -20], [-29, -36], [-10, -39], [0, -27], [10, -39], [29, -36], [43, -20], [45, 0], [32, 20], [14, 36]],
  // A bell
  [[-48, 35], [-38, 22], [-34, -8], [-27, -31], [-12, -44], [0, -48], [12, -44], [27, -31], [34, -8], [38, 22], [48, 35], [26, 42], [0, 44], [-26, 42]],
  // Another round blob
  [[-45, -19], [-28, -38], [-4, -46], [22, -41], [42, -25], [49, -2], [42, 23], [22, 42], [-4, 47], [-29, 38], [-46, 18], [-50, 0]],
  // A mushroom
  [[-50, 0], [-45, -20], [-30, -38], [0, -48], [30, -38], [45, -20], [50, 0], [35, 10], [18, 12], [16, 38], [0, 46], [-16, 38], [-18, 12], [-35, 10]],
];

let drawn: ReturnType<typeof drawOutlines> | undefined;
function familyOutlines() {
  drawn ??= drawOutlines();
  return drawn;
}

export const organicAvatarFamily = (identity: string) =>
  avatarIdentitySeed(identity) % ORGANIC_AVATAR_FAMILY_COUNT;

/** Groups families that look alike: both round blobs have the same look. */
export const organicAvatarLook = (family: number) => (family === 8 ? 2 : family);

export const ORGANIC_AVATAR_LOOKS: readonly number[] = [0, 1, 2, 3, 4, 5, 7, 9];

/** An identity whose avatar belongs to the family, as a sample for a picker. */
export function organicAvatarSampleIdentity(family: number): string {
  if (!familyOutlines()[family]) {
    throw new RangeError(`No organic avatar family ${family}`);
  }
  for (let n = 0; ; n++) {
    const identity = `look-${family}-${n}`;
    if (organicAvatarFamily(identity) === family) return identity;
  }
}

/** The rotation of the eyes in degrees. */
export const organicAvatarEyeTilt = (seed: number) => (seed % 9) - 4;

/** The outline for a seed: that of its family, slightly distorted and with rounded corners. */
export function organicAvatarPath(seed: number, phase = 0): string {
  const outlines = familyOutlines();
  const wanted = seed % ORGANIC_AVATAR_FAMILY_COUNT;
  const family = outlines[wanted] ? wanted : SQUIRCLE_FAMILY;
  const angle = ((seed % 360) * Math.PI) / 180 + phase;
  const stretchX = 1 + 0.035 * Math.sin(angle);
  const stretchY = 1 + 0.025 * Math.cos(angle);
  const shear = 0.025 * Math.sin(1.7 * angle);
  const wobbled = outlines[family]!.map(
    ([x, y]): Point => [x * stretchX + y * shear, y * stretchY],
  );
  const alreadySmooth = family >= 3 && family <= 5;
  const cut = cutCorners(wobbled);
  return smoothPath(alreadySmooth ? cut : cutCorners(cut));
}

/** Chaikin's algorithm: replaces each edge by its points at one and three quarters. */
function cutCorners(points: readonly Point[]): Point[] {
  return points.flatMap(([x, y], i) => {
    const [nextX, nextY] = points[(i + 1) % points.length]!;
    return [
      [0.75 * x + 0.25 * nextX, 0.75 * y + 0.25 * nextY],
      [0.25 * x + 0.75 * nextX, 0.25 * y + 0.75 * nextY],
    ] as Point[];
  });
}

/** A closed Catmull–Rom spline through the points, as cubic Bézier segments. */
function smoothPath(points: readonly Point[]): string {
  const at = (i: number) => points[(i + points.length) % points.length]!;
  const segments = points.map(([x, y], i) => {
    const [beforeX, beforeY] = at(i - 1);
    const [nextX, nextY] = at(i + 1);
    const [afterX, afterY] = at(i + 2);
    const leaving = written(x + (nextX - beforeX) / 6, y + (nextY - beforeY) / 6);
    const arriving = written(nextX - (afterX - x) / 6, nextY - (afterY - y) / 6);
    return `C${leaving} ${arriving} ${written(nextX, nextY)}`;
  });
  return `M${written(...at(0))}${segments.join('')}Z`;
}

// Adding 0 converts -0 to 0.
const hundredths = (value: number) => Math.round(value * 100) / 100 + 0;
const written = (x: number, y: number) => `${hundredths(x)} ${hundredths(y)}`;

/** Both eyes as rectangles with round ends, the left one first. */
export function avatarEyeRects({ width, height, leftCx, rightCx, cy }: EyeGeometry) {
  return [leftCx, rightCx].map((cx) => ({
    x: cx - width / 2,
    y: cy - height / 2,
    width,
    height,
    rx: width / 2,
  }));
}
