/*
 * Checks avatar motion as plain functions of time, without rendering anything. For plain avatars
 * it follows the path from a bot's status to a clock state and a clip pool, then to a schedule, a
 * pose and finally a frame of transforms. Mascots are checked through their traits, whose phase
 * and delays shift the shared cycles for each identity. The worklet test stands apart: it inspects
 * what the exported functions capture, not what they return.
 */
import * as avatars from './index';
import { ease, sample } from './logoAvatarMotion';

const {
  AVATAR_CLIP_POOLS,
  AVATAR_AT_REST,
  AVATAR_REST_POSE,
  avatarClip,
  avatarClipPool,
  avatarClipPose,
  avatarClock,
  avatarEase,
  avatarFrame,
  avatarLifeState,
  avatarPhotoDot,
  avatarPokeFrame,
  avatarRestingBlink,
  avatarSchedule,
  avatarSchedulePose,
  avatarThinkingDot,
  avatarWorkingDot,
  eyeState,
  heritageAvatarMotionAngle,
  LOGO_AVATAR_CLOCK_SPAN_MS,
  LOGO_AVATAR_LOOP_MS,
  LOGO_AVATAR_MOTION_TRACKS,
  logoAvatarFrame,
  logoAvatarTraits,
  phase,
  wembletAvatarPersonality,
  wembletPersonalityBodyTransform,
  workingAvatarFrame,
} = avatars;

/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise treat as different. The values must be
 * numbers, since anything else could become NaN.
 */
const rounded = (record: object) =>
  Object.fromEntries(
    Object.entries(record).map(([key, value]) => [key, Math.round(value * 10000) / 10000 + 0]),
  );

test('worklets capture every function that they call', () => {
  type Worklet = { __workletHash?: number; __closure: Record<string, unknown> };
  const isWorklet = (value: unknown): value is Worklet =>
    typeof value === 'function' && '__workletHash' in value;
  // Walks the captured values recursively, so a faulty callee is also found several calls deep. A
  // captured undefined means that the callee did not exist yet when the worklet was created.
  const check = (name: string, worklet: Worklet): string[] =>
    Object.entries(worklet.__closure).flatMap(([callee, value]) => {
      if (value === undefined) return [`${name} is defined before ${callee}`];
      if (typeof value !== 'function') return [];
      return isWorklet(value) ? check(callee, value) : [`${callee} is not a worklet`];
    });
  const worklets = Object.entries<unknown>(avatars).flatMap(([name, value]) =>
    isWorklet(value) ? [{ name, value }] : [],
  );
  // Without this, the test would pass on an empty list if the build step that marks worklets did
  // not run.
  expect(worklets.length).toBeGreaterThan(10);
  expect(worklets.flatMap(({ name, value }) => check(name, value))).toEqual([]);
});

const inbox = {
  mode: 'live',
  onScreen: true,
  hasEyes: true,
  size: 54,
  state: 'working',
  settling: false,
  reducedMotion: false,
} as const;
// Each row changes the running avatar above. Size 24 is still because the limit is inclusive, and
// reduced motion parks the clock instead of stopping it, which leaves the blinks.
test.each([
  [{}, 'running'],
  [{ size: 25 }, 'running'],
  [{ size: 24 }, 'still'],
  [{ onScreen: false }, 'still'],
  [{ hasEyes: false }, 'still'],
  [{ mode: 'static' }, 'still'],
  [{ reducedMotion: true }, 'parked'],
  [{ state: 'idle' }, 'parked'],
  [{ state: 'idle', settling: true }, 'running'],
  [{ state: 'idle', mode: 'lazy' }, 'still'],
  [{ state: 'idle', mode: 'lazy', settling: true }, 'running'],
  [{ state: 'idle', mode: 'running' }, 'running'],
] as const)('the clock of an inbox avatar with %p is %s', (change, clock) => {
  expect(avatarClock({ ...inbox, ...change })).toBe(clock);
});

// The compact limit is exclusive, so 43 is compact and 44 is not. An idle bot in any mode but
// "live" gets the settling pool, because the idle pools contain blinks.
test.each([
  ['working', 54, 'lazy', 'working'],
  ['thinking', 54, 'live', 'thinking'],
  ['idle', 54, 'running', 'settling'],
  ['idle', 43, 'live', 'compactIdle'],
  ['idle', 44, 'live', 'idle'],
] as const)('a bot that is %s, with size %i and mode %s, plays "%s"', (state, size, mode, pool) => {
  expect(avatarClipPool(state, size, mode)).toEqual(AVATAR_CLIP_POOLS[pool]);
});

test('shows typing dots only for a running bot', () => {
  expect(avatarLifeState('running', true)).toBe('thinking');
  expect(avatarLifeState('queued')).toBe('working');
  expect(avatarLifeState('waiting_input', true)).toBe('idle');
  expect(avatarLifeState(undefined)).toBe('idle');
});

test('a schedule has no repetitions and no gaps', () => {
  // A random value of 0 picks the first clip in the bag that differs from the previous one, hence
  // tilt, scan, tilt, scan. The first pass has 13 clips and the last "tilt" opens the second. It
  // follows the spin without a transition, since a roll of 360 is normalized to 0.
  const plan = avatarSchedule(AVATAR_CLIP_POOLS.working, 0, AVATAR_REST_POSE, () => 0, 2);
  expect(plan.slice(0, 14).map(({ clip, start }) => `${clip} ${rounded({ start }).start}`)).toEqual(
    [
      ...['tilt 0', 'scan 3', 'tilt 6.1', 'scan 9.1', 'lean 12.2', 'glance 15.7', 'lean 18.5'],
      ...['glance 22', 'bob 24.8', 'peer 27.8', 'bob 30.6', 'peer 33.6', 'spin 36.4', 'tilt 39.2'],
    ],
  );
  // A pool with one distinct clip may repeat it. The default of six passes gives six clips of 5
  // seconds, starting at 7.
  const still = avatarSchedule(AVATAR_CLIP_POOLS.settling, 7, AVATAR_REST_POSE, Math.random);
  expect(still.map(({ start }) => start)).toEqual([7, 12, 17, 22, 27, 32]);
});

test('a new schedule starts with a transition from the current pose, in the shorter direction', () => {
  // A roll of 350 becomes 350 - 360 = -10, so the head turns back by 10 degrees instead of 350. A
  // yaw of 180 is a tie, which Math.round(0.5) = 1 resolves to -180.
  const pose = { ...AVATAR_REST_POSE, roll: 350, yaw: 180 };
  const plan = avatarSchedule(AVATAR_CLIP_POOLS.thinking, 10, pose, Math.random, 1);
  expect(plan).toMatchObject([
    { start: 10, duration: 0.6, from: { roll: -10, yaw: -180 }, to: AVATAR_REST_POSE },
    { start: 10.6, clip: 'still' },
  ]);
  // Times before the start clamp to the first pose and times after the end to the last. 10.3 is
  // the middle of the 0.6 second transition, where the symmetric easing is at one half.
  expect(avatarSchedulePose(plan, 0)).toMatchObject({ roll: -10 });
  expect(avatarSchedulePose(plan, 10.3).roll).toBeCloseTo(-5);
  expect(avatarSchedulePose(plan, 99)).toEqual(AVATAR_REST_POSE);
  expect(avatarSchedulePose([], 1)).toEqual(AVATAR_REST_POSE);
});

// At 0.25 s both clips are halfway to their first keyframe at 0.5 s. The blink of "tilt" starts at
// 1 s, takes 0.08 s to close and 0.14 s to open, so the lid is half shut at 1.04 and again at
// 1.15.
test.each([
  ['tilt', 0.25, { pitch: -7, yaw: 10, roll: 8, x: 0.03, y: 0, zoom: 1, lid: 0 }],
  ['peer', 0.25, { pitch: 3, yaw: 20, roll: 5, x: 0.06, y: 0, zoom: 1.04, lid: 0.1 }],
  ['tilt', 1.04, { lid: 0.5 }],
  ['tilt', 1.08, { lid: 1 }],
  ['tilt', 1.15, { lid: 0.5 }],
  ['blink', 2.44, { lid: 1 }],
  ['spin', 9, { roll: 360, lid: 0 }],
  ['unheard of', 1, AVATAR_REST_POSE],
])('the pose of clip "%s" at %f s', (name, seconds, pose) => {
  expect(rounded(avatarClipPose(avatarClip(name), seconds))).toMatchObject(pose);
});

test('easing curves have the expected values', () => {
  expect(avatarEase([0.45, 0, 0.55, 1], 0.25)).toBeCloseTo(0.120155, 5);
  // The result exceeds 1 because the curve's second control point lies at 1.06.
  expect(avatarEase([0.4, 0, 0.3, 1.06], 0.97)).toBeCloseTo(1.0019, 4);
  expect([ease(0.25), ease(0.5), ease(0.75)].map((it) => Math.round(it * 1e5))).toEqual([
    17241, 72935, 95277,
  ]);
  expect(sample(LOGO_AVATAR_MOTION_TRACKS.idleX, 0.68)).toBeCloseTo(2.917, 3);
});

test('a pose fades in from rest', () => {
  const pose = { ...AVATAR_REST_POSE, yaw: 90, x: 0.1, zoom: 1.2, lid: 0.5 };
  // With a yaw of 90 the sine is 1, so the width is 1.2 * (1 - 0.16) = 1.008 and the eyes move by
  // their full reach of 34. The lid is 1 - 0.9 * 0.5 = 0.55.
  const awake = { translateX: 0.06, scaleX: 1.008, scaleY: 1.2, eyeX: 34, lid: 0.55 };
  expect(rounded(avatarFrame(pose, 1))).toMatchObject(awake);
  const halfway = { translateX: 0.03, scaleX: 1.004, scaleY: 1.1, eyeX: 17, lid: 0.775 };
  expect(rounded(avatarFrame(pose, 0.5))).toMatchObject(halfway);
});

test('an eye closes towards its center', () => {
  const eyes = { cy: 50, width: 10, height: 20 } as Parameters<typeof eyeState>[0];
  const blink = { ...AVATAR_AT_REST, lid: 0.5 };
  expect(eyeState(eyes, 30, 1, blink)).toMatchObject({ y: 45, height: 10 });
});

test('dots, blinks and pokes have the expected timing', () => {
  expect([0.05, 0.1, 0.21, 0.32].map((t) => rounded({ t: avatarRestingBlink(t) }).t)).toEqual([
    0.5, 1, 0.5, 0,
  ]);
  expect(rounded(avatarThinkingDot(1, 0, 1))).toMatchObject({ radius: 8, opacity: 0.3 });
  expect(rounded(avatarThinkingDot(0, 0.27, 1))).toEqual({ x: -34, y: -4, radius: 11, opacity: 1 });
  expect([avatarPhotoDot(0, 0, false), avatarPhotoDot(0, 1100, false)]).toEqual([0.35, 0.85]);
  expect([40, 41, 80, 96].map((size) => avatarWorkingDot(size).diameter)).toEqual([10, 12, 15, 17]);
  expect(avatarPokeFrame('bounce', 0.4)).toMatchObject({
    translateY: -0.15,
    scaleY: 1.03,
    eyeY: -6,
  });
  // A poke has to end in the pose it started from, or the avatar would jump.
  expect(avatarPokeFrame('spin', 0)).toEqual(avatarPokeFrame('spin', 1));
  expect(rounded(workingAvatarFrame(13, 0.5))).toMatchObject({
    scaleX: 1.04,
    rotation: 4,
    eyeOffsetX: -7,
  });
});

const traits = logoAvatarTraits('default');
test.each([
  ['reading', { eyeX: -10, eyeY: -5, lid: 0.76, blink: 1 }],
  ['thinking', { eyeX: -3, eyeY: -4, lid: 0.8 }],
  ['computer', { lid: 1.12 }],
  ['waiting', { lid: 0.9 }],
  ['error', { lid: 0.68 }],
] as const)('the reduced-motion pose for "%s"', (activity, pose) => {
  expect(logoAvatarFrame(activity, traits, 1234, true)).toMatchObject(pose);
});

test('a mascot blinks at its own times, unless it is waiting or failed', () => {
  // 3200 - 18222.66 is negative, so one loop is added to reach the same blink at a later time.
  const blink = 3200 + traits.blinkDelayMs + LOGO_AVATAR_LOOP_MS;
  const at = (ms: number) => logoAvatarFrame('computer', traits, blink + ms).blink;
  expect([at(-1), at(60), at(161)]).toEqual([1, 0.06, 1]);
  // Halfway through closing, the value is the mean of 1 and 0.06.
  expect(at(25)).toBeCloseTo(0.53, 2);
  expect(logoAvatarFrame('waiting', traits, blink + 60).blink).toBe(1);
});

test('animates the activity', () => {
  const cycle = (activity: 'reading' | 'writing' | 'idle', progress: number) => {
    // Inverts the phase calculation to reach a chosen point of the cycle. The elapsed time can be
    // negative: progress 0.18 of "writing" is about -1053 ms.
    const elapsed = (progress - traits.phase) * traits.periods[activity];
    return rounded(logoAvatarFrame(activity, traits, elapsed));
  };
  expect(cycle('reading', 0.56)).toMatchObject({ eyeX: 10, eyeY: 0, pageX: 37, pageY: 3 });
  expect(cycle('writing', 0.18)).toMatchObject({ eyeY: 13, keyLeft: 1, keyLeftY: 1 });
  expect(cycle('idle', 0.74)).toMatchObject({ eyeX: 4, eyeY: -2 });
  const breathedIn = (0.5 - traits.phase) * 4800;
  const breath = (activity: 'idle' | 'reading' | 'writing') =>
    logoAvatarFrame(activity, traits, breathedIn, false, true).bodyScale;
  expect([breath('idle'), breath('reading'), breath('writing')]).toEqual([1.045, 1.025, 1]);
});

test('a mascot does not jump when the loop restarts', () => {
  const { bodyPeriodMs, bodyDelayMs } = wembletAvatarPersonality({ identity: 'abc' });
  const at = (ms: number) =>
    wembletPersonalityBodyTransform('current', phase(ms, bodyDelayMs, bodyPeriodMs));
  // Samples 1 ms on either side of the restart, where a cycle that did not continue across it
  // would show a visible step.
  const [before, after] = [at(LOGO_AVATAR_LOOP_MS - 1), at(LOGO_AVATAR_LOOP_MS + 1)];
  expect(Math.abs(before.bodyX - after.bodyX)).toBeLessThan(0.05);
  // The shared tracks restart with the clock.
  expect(LOGO_AVATAR_CLOCK_SPAN_MS % LOGO_AVATAR_LOOP_MS).toBe(0);
  expect(LOGO_AVATAR_CLOCK_SPAN_MS).toBe(24 * 3600 * 1000);
});

// biome-ignore format: a table
test.each([
  ['royal', { bodyX: 0, bodyY: 0, bodyRotateDeg: 0, bodyScaleX: 1, bodyScaleY: 1 }],
  ['aquatic', { bodyX: 0, bodyY: 0, bodyRotateDeg: 0, bodyScaleX: 1, bodyScaleY: 1 }],
  ['aerial', { bodyX: 0, bodyY: 0, bodyRotateDeg: 0, bodyScaleX: 1, bodyScaleY: 1 }],
  ['current', { bodyX: 0, bodyY: -1.6, bodyRotateDeg: 0, bodyScaleX: 1.035, bodyScaleY: 0.97 }],
  ['dragon', { bodyX: 0, bodyY: -0.6143, bodyRotateDeg: -5.2, bodyScaleX: 1, bodyScaleY: 1 }],
  ['cloud', { bodyX: 0, bodyY: 0, bodyRotateDeg: -2.6, bodyScaleX: 1, bodyScaleY: 1 }],
  ['spark', { bodyX: 0, bodyY: 0, bodyRotateDeg: -4.5, bodyScaleX: 1.055, bodyScaleY: 0.96 }],
  ['prowl', { bodyX: 0, bodyY: 0, bodyRotateDeg: 0, bodyScaleX: 0.96, bodyScaleY: 1.055 }],
] as const)('the body transform of "%s" at the start of its cycle', (archetype, pose) => {
  expect(rounded(wembletPersonalityBodyTransform(archetype, 0, -1))).toEqual(pose);
  // -0.75 and 1.25 both wrap to 0.25, so progress outside of 0 to 1 must give the same pose.
  expect(rounded(wembletPersonalityBodyTransform(archetype, -0.75))).toEqual(
    rounded(wembletPersonalityBodyTransform(archetype, 1.25)),
  );
});

test('limbs swing more during work and stop on an error', () => {
  expect(heritageAvatarMotionAngle('wing', 'thinking', 800, 0)).toBeCloseTo(16.2);
  expect(heritageAvatarMotionAngle('wing', 'idle', 0, 0.25)).toBeCloseTo(10.8);
  expect(heritageAvatarMotionAngle('wing', 'error', 800, 0)).toBe(0);
});
