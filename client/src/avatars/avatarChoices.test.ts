/*
 * Pins the values that decide how a bot looks: hashes, resolved colors, inks, shades, variants and
 * personality numbers. Each table sends usable, odd and missing input through one lookup, since a
 * stored color may be a name, a hex value with or without a shape suffix, or a photo. The expected
 * values are literals, so a changed hash, list order or shade factor fails here instead of
 * altering the look of existing bots.
 */
import {
  avatarIdentitySeed,
  BOT_COLOR_LIST,
  botActivityColor,
  botEyeInk,
  botEyeTone,
  chatUserBubbleColors,
  HERITAGE_AVATAR_DESIGNS,
  heritageAvatarPaint,
  heritageAvatarVariant,
  logoAvatarEyeInk,
  logoAvatarPaint,
  logoAvatarTraits,
  ORGANIC_AVATAR_LOOKS,
  organicAvatarEyeTilt,
  organicAvatarFamily,
  organicAvatarLook,
  organicAvatarSampleIdentity,
  PRIMARY_WEMBLET_AVATAR,
  resolvePersonaColorDef,
  SHIPPED_BOT_AVATAR_SHAPE_KEYS,
  SHIPPED_BOT_AVATAR_SHAPES,
  shippedBotAvatarShapePath,
  shippedHash,
  WEMBLET_AVATAR_COLORS,
  WEMBLET_AVATAR_NAMES,
  WEMBLET_CLASSIC_PERSONALITIES,
  WEMBLET_HERITAGE_PERSONALITIES,
  wembletAvatarPersonality,
  wembletAvatarVariant,
} from './index';

const LIGHT = { background: '#FCFCFC', foreground: '#000000' };
const DARK = { background: '#141414', foreground: '#FFFFFF' };
const PHOTO = 'data:image/png;base64,AAAA';

test('seeds never change', () => {
  expect([shippedHash(''), shippedHash('abc')]).toEqual([2166136261, 440920331]);
  // The second string is what the UTF-8 bytes of the first, C3 and B1, look like as Latin-1
  // characters. The two must remain different identities.
  expect(shippedHash('ñ')).not.toBe(shippedHash('Ã±'));
  expect([avatarIdentitySeed('abc'), avatarIdentitySeed('default')]).toEqual([96354, 1544803905]);
});

// Blue is what "abc" gets without any color, so a row that ends in blue had an unusable value. Hex
// works in either case, but here only with three or six digits and no leading space.
test.each([
  ['Violet', 'violet'],
  ['executive violet', 'violet'],
  ['#a97efe', 'violet'],
  ['#8B5CF6', 'violet'],
  ['#abc', 'custom'],
  ['#abcd', 'blue'],
  [' #abcdef', 'blue'],
  ['#A97EFEFF', 'blue'],
  ['purple', 'blue'],
  [undefined, 'blue'],
])('resolves the color %p of the bot "abc" to %s', (color, id) => {
  expect(resolvePersonaColorDef('abc', color).id).toBe(id);
});

// #b12 is merely expanded, while #A27952 loses its shape suffix and then 12 in each channel: 162,
// 121, 82 become 150, 109, 70. White and a photo yield no background.
test.each([
  ['#b12', '#BB1122'],
  ['#A97EFE', '#885BD8'],
  ['#A27952::shape_3', '#966D46'],
  ['#FFAF38', '#AF6400'],
  ['#ffffff', undefined],
  [PHOTO, undefined],
])('white text is readable on the bubbles of %s', (value, background) => {
  expect(chatUserBubbleColors(value, 'abc')?.background).toBe(background);
});

test('eyes contrast with every body color in both themes', () => {
  const dark = BOT_COLOR_LIST.filter(({ hex }) => botEyeTone(hex) === 'dark').map(({ id }) => id);
  expect(dark).toEqual(['white', 'green', 'cyan', 'yellow']);
  // A white body takes the darker of the two theme colors and a near-black body the lighter one.
  // The ink is therefore the foreground in one theme and the background in the other.
  expect([botEyeInk('#fff', LIGHT), botEyeInk('#fff', DARK)]).toEqual(['#000000', '#141414']);
  expect([botEyeInk('#101014', LIGHT), botEyeInk('#101014', DARK)]).toEqual(['#FCFCFC', '#FFFFFF']);
  expect(botEyeInk('#FF3E51', DARK)).toBe('#141414');
  expect(logoAvatarEyeInk('#FF5EB1', DARK)).toBe('#101014');
  expect([logoAvatarEyeInk('#222', LIGHT), logoAvatarEyeInk('#222', DARK)]).toEqual([
    '#FCFCFC',
    '#FFFFFF',
  ]);
});

test("uses the identity's color for a photo", () => {
  expect(botActivityColor('abc', PHOTO)).toBe('#2A92FE');
  expect(botActivityColor('abc', '#abc::shape_1')).toBe('#abc');
});

test("derives a mascot's shades from its body color", () => {
  // The shades are fractions of each channel. For 255, 94, 177 the shadow is 80 percent, which
  // rounds to 204, 75, 142 or #cc4b8e, and the light shade is 112 percent with red capped at 255.
  expect(logoAvatarPaint('#FF5EB1')).toEqual({
    base: '#ff5eb1',
    light: '#ff69c6',
    mid: '#ff5eb1',
    shadow: '#cc4b8e',
    edge: '#f55aaa',
    deep: '#8c3461',
    flank: '#943767',
    contact: '#6b274a',
    rim: '#ffeff7',
  });
  expect(logoAvatarPaint('#fff')).toEqual(logoAvatarPaint('#ffffff'));
  // With the flag set, nothing of #123456 remains. The flank also leaves the usual 58 percent,
  // which would give a red of 148 instead of 193.
  expect(logoAvatarPaint('#123456', true)).toMatchObject({
    base: '#ff7b08',
    shadow: '#cc6206',
    flank: '#c14d08',
    contact: '#961b00',
    rim: '#fff1dc',
  });
});

test("a heritage design uses the bot's color but keeps its own accents", () => {
  const [design] = HERITAGE_AVATAR_DESIGNS;
  const own = {
    base: '#d95b43',
    shade: '#7e3527',
    light: '#f3664b',
    ink: '#14131c',
    accent: '#2ec4b6',
    accentShade: '#259d92',
    neutral: '#ffd6ba',
    neutralShade: '#ccab95',
    extra: '#F7C852',
  };
  expect(heritageAvatarPaint(design!)).toEqual(own);
  const pink = { base: '#ff5eb1', shade: '#943767', light: '#ff69c6' };
  expect(heritageAvatarPaint(design!, '#FF5EB1')).toEqual({ ...own, ...pink });
});

test('traits depend on the identity, not on the color', () => {
  const traits = logoAvatarTraits('default');
  expect(traits).toMatchObject({
    color: '#FF3E51',
    originalOrange: false,
    blinkVariant: 'four',
    blinkDelayMs: -18222.66,
    side: 1,
    periods: { idle: 24000, working: 4800, writing: 1500, thinking: 6000 },
  });
  expect(traits.phase).toBeCloseTo(0.881925, 6);
  expect(traits.energy).toBeCloseTo(1.033018, 6);
  const orange = { color: '#FF781C', originalOrange: true };
  expect(logoAvatarTraits('default', '#F97316')).toEqual({ ...traits, ...orange });
});

// Without a usable shape the seed decides: 1544803905 for "default" leaves 3 when divided by 6 and
// 9 when divided by 12. Shape 13 wraps to 1 in both cases, whereas -1, 2.5 and 2 ** 53, which is
// above the safe integers, count as no shape.
test.each([
  ['', undefined, 0, 0],
  ['default', undefined, 3, 9],
  ['default', 0, 0, 0],
  ['default', 13, 1, 1],
  ['default', -1, 3, 9],
  ['default', 2.5, 3, 9],
  ['default', 2 ** 53, 3, 9],
])(
  'identity %p with shape %p has classic variant %i or heritage variant %i',
  (identity, shape, classic, heritage) => {
    expect(wembletAvatarVariant(identity, shape)).toBe(classic);
    expect(heritageAvatarVariant(identity, shape)).toBe(heritage);
  },
);

test('personality values never change', () => {
  expect(
    wembletAvatarPersonality({ identity: 'abc', avatarSet: 'wemblet', color: '#FF5EB1' }),
  ).toEqual({
    kind: 'wemblet',
    variantIndex: 0,
    characterName: 'Pemsa',
    archetype: 'aquatic',
    element: 'water',
    tempo: 1,
    bodyPeriodMs: 4617,
    bodyDelayMs: -4447,
    idleCycleMs: 20605,
    idleDelayMs: -14102,
    taskPeriodMs: 2377,
    taskDelayMs: -2064,
    pawLeftDelayMs: -524,
    pawRightDelayMs: -1275,
    fxPeriodMs: 2796,
    fxDelayMs: -1591,
    workSide: 1,
    limbMotions: {
      crest: { periodMs: 5264, delayMs: -1736, angleDeg: 6.1 },
      wing: { periodMs: 3327, delayMs: -2623, angleDeg: 14.16 },
      tail: { periodMs: 5537, delayMs: -2161, angleDeg: 11.29 },
      jaw: { periodMs: 2798, delayMs: -763, angleDeg: 5.98 },
    },
  });
});

// The wemblet set continues with the heritage designs after its six classic ones, so index 8 there
// is heritage design 2. The mesoamerica set counts the heritage designs from 0.
test.each([
  [{ avatarSet: 'wemblet', shapeIndex: 5 }, 'Eco', 'wemblet'],
  [{ avatarSet: 'wemblet', shapeIndex: 8 }, 'Águila', 'heritage'],
  [{ avatarSet: 'mesoamerica', shapeIndex: 3 }, 'Quetzalcóatl', 'heritage'],
  [{ avatarSet: 'wemblet' }, 'Chispa', 'wemblet'],
])('%p is %s', (bot, characterName, kind) => {
  expect(wembletAvatarPersonality(bot)).toMatchObject({ characterName, kind });
});

test('names, colors and personalities of the mascots have the same order', () => {
  // Classic mascots must come before heritage ones, because a design index looks up names and
  // colors alike. An entry inserted in just one list would shift all later mascots.
  const profiles = [...WEMBLET_CLASSIC_PERSONALITIES, ...WEMBLET_HERITAGE_PERSONALITIES];
  expect(profiles.map(({ name }) => name)).toEqual(WEMBLET_AVATAR_NAMES);
  expect(WEMBLET_AVATAR_COLORS).toHaveLength(18);
  expect(PRIMARY_WEMBLET_AVATAR.avatarValue).toBe(`${WEMBLET_AVATAR_COLORS[0]}::shape_0`);
});

test('every organic family has a sample identity', () => {
  const families = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9];
  const samples = families.map(organicAvatarSampleIdentity);
  expect(samples.slice(0, 4)).toEqual(['look-0-3', 'look-1-1', 'look-2-9', 'look-3-7']);
  expect(samples.map(organicAvatarFamily)).toEqual(families);
  expect(() => organicAvatarSampleIdentity(10)).toThrow(RangeError);
  expect(new Set(families.map(organicAvatarLook))).toEqual(new Set([...ORGANIC_AVATAR_LOOKS, 6]));
  // 2 ** 31 becomes negative under signed 32-bit operators, so this covers a seed with the top bit
  // set.
  expect(organicAvatarEyeTilt(2 ** 31)).toBe(-2);
});

// Unlike the mascot variants, an odd index is wrapped and truncated here instead of ignored: 8
// wraps to 0 and -1 to 7. Truncation goes towards zero, as rounding -0.5 down would give -1 and
// thus the cloud.
test.each([
  [0, 'hex'],
  [7, 'cloud'],
  [8, 'hex'],
  [-1, 'cloud'],
  [2.9, 'squircle'],
  [-0.5, 'hex'],
  [Number.NaN, 'hex'],
  [undefined, 'hex'],
] as const)('shape %p is the %s', (index, key) => {
  expect(SHIPPED_BOT_AVATAR_SHAPE_KEYS).toContain(key);
  expect(shippedBotAvatarShapePath(index)).toBe(SHIPPED_BOT_AVATAR_SHAPES[key]);
});
