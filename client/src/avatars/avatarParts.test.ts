/*
 * Checks how the color and shape are read from a plain color, a color with a shape, a shape
 * without a color and a photo, and which strings the two updates build from each.
 */
import type { BotAvatarSet } from '@wemblix/schema/bots';
import { BOT_COLORS } from '@wemblix/schema/shared';
import { avatarColor, avatarShape, isAvatarPhoto, withAvatarColor, withAvatarShape } from './index';

const [first, second] = BOT_COLORS;
const photo = 'data:image/png;base64,AAAA';

test.each<[string, BotAvatarSet, ReturnType<typeof parts>]>([
  [second, 'organic', [second, null, first, `${second}::shape_5`]],
  [`${second}::shape_20`, 'wemblet', [second, 2, `${first}::shape_2`, `${second}::shape_5`]],
  ['::shape_1', 'wemblet', ['#F97316', 1, `${first}::shape_1`, '#F97316::shape_5']],
  [photo, 'wemblet', [first, null, first, `${first}::shape_5`]],
])('parses and updates %s of the set "%s"', (value, set, expected) => {
  expect(parts(value, set)).toEqual(expected);
  expect(isAvatarPhoto(value)).toBe(value === photo);
});

/**
 * Can stand below the table, which uses it only as a type; the call is in the callback, which runs
 * after the module is evaluated.
 */
const parts = (value: string, set: BotAvatarSet) => [
  avatarColor(value),
  avatarShape(value, set),
  withAvatarColor(value, first, set),
  withAvatarShape(value, 5),
];
