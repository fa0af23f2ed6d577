import { type BotAvatarSet, parseBotAvatarValue } from '@wemblix/schema/bots';
import { avatarColor, avatarShape, withAvatarShape } from './avatarParts';
import { WEMBLET_AVATAR_VARIANT_NAMES } from './classicAvatarArt';
import { WEMBLET_AVATAR_COLORS } from './mascotAvatars';

// The editor offers all designs as one list, that of the "wemblet" set. The heritage designs in it
// also form a set of their own, in which older bots have them.

/** A bot's face. */
export interface AvatarChoice {
  color: string;
  avatarSet: BotAvatarSet;
}

/** The place of a face in the list of designs; null for one without a design. */
export function avatarDesign({ color, avatarSet }: AvatarChoice): number | null {
  const shape = avatarShape(color, avatarSet);
  if (shape === null) return null;
  return avatarSet === 'mesoamerica' ? shape + WEMBLET_AVATAR_VARIANT_NAMES.length : shape;
}

/** Another design brings its own colour; the one in use keeps the colour that it was given. */
export const withAvatarDesign = (avatar: AvatarChoice, design: number): AvatarChoice => ({
  avatarSet: 'wemblet',
  color: withAvatarShape(
    avatarDesign(avatar) === design
      ? avatar.color
      : (WEMBLET_AVATAR_COLORS[design] ?? avatar.color),
    design,
  ),
});

export function withDesignColor(avatar: AvatarChoice, color: string): AvatarChoice {
  const design = avatarDesign(avatar);
  return { avatarSet: 'wemblet', color: design === null ? color : withAvatarShape(color, design) };
}

/** The face without a design, in the same colour. A photo gives way to the first colour. */
export const plainAvatarChoice = ({ color }: AvatarChoice): AvatarChoice => ({
  avatarSet: 'wemblet',
  color: avatarColor(color),
});

/** Choosing the set that a design is from already changes nothing. */
export const withWembletSet = (avatar: AvatarChoice): AvatarChoice =>
  avatar.avatarSet === 'wemblet' && parseBotAvatarValue(avatar.color).kind !== 'image'
    ? avatar
    : plainAvatarChoice(avatar);
