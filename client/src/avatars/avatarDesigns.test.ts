/*
 * Runs the same four edits on a wemblet design, a mesoamerica design and a photo, compares the
 * design index and the four resulting color strings with the table row, and requires each edit to
 * end in the wemblet set.
 */
import type { BotAvatarSet } from '@wemblix/schema/bots';
import { BOT_COLORS } from '@wemblix/schema/shared';
import {
  avatarDesign,
  plainAvatarChoice,
  WEMBLET_AVATAR_COLORS,
  withAvatarDesign,
  withDesignColor,
  withWembletSet,
} from './index';

const [first, , third] = BOT_COLORS;
const photo = 'data:image/png;base64,AAAA';
const ownColor = WEMBLET_AVATAR_COLORS[8];

// Shape 2 of the mesoamerica set is design 2 + 6 = 8, so choosing design 8 keeps that bot's color.
// The other two rows switch to the design's own color.
test.each<[string, BotAvatarSet, Record<string, unknown>]>([
  [
    `${third}::shape_4`,
    'wemblet',
    {
      design: 4,
      recolored: `${first}::shape_4`,
      plain: third,
      eighth: `${ownColor}::shape_8`,
      setChosen: `${third}::shape_4`,
    },
  ],
  [
    `${third}::shape_2`,
    'mesoamerica',
    {
      design: 8,
      recolored: `${first}::shape_8`,
      plain: third,
      eighth: `${third}::shape_8`,
      setChosen: third,
    },
  ],
  [
    photo,
    'wemblet',
    {
      design: null,
      recolored: first,
      plain: first,
      eighth: `${ownColor}::shape_8`,
      setChosen: first,
    },
  ],
])('edits %s of the %s set', (color, avatarSet, expected) => {
  const avatar = { color, avatarSet };
  const edited = {
    recolored: withDesignColor(avatar, first),
    plain: plainAvatarChoice(avatar),
    eighth: withAvatarDesign(avatar, 8),
    setChosen: withWembletSet(avatar),
  };
  expect({
    design: avatarDesign(avatar),
    ...Object.fromEntries(Object.entries(edited).map(([name, choice]) => [name, choice.color])),
  }).toEqual(expected);
  expect(new Set(Object.values(edited).map((choice) => choice.avatarSet))).toEqual(
    new Set(['wemblet']),
  );
});
