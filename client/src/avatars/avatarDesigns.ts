import { type BotAvatarSet, parseBotAvatarValue } from '@wemblix/schema/bots';
import { avatarColor, avatarShape, withAvatarShape } from './avatarParts';
import { WEMBLET_AVATAR_VARIANT_NAMES } from './classicAvatarArt';
import { WEMBLET_AVATAR_COLORS } from './mascotAvatars';

// The editor offers all designs in one list, the "wemblet" set. Older bots may use the heritage
// designs as a separate set.

export interface AvatarChoice {
  color: string;
  avatarSet: BotAvatarSet;
}

/** The index in the list of designs, or null for an avatar without a design. */
export function avatarDesign({ color, avatarSet }: AvatarChoice): number | null {
  const shape = avatarShape(color, avatarSet);
  if (shape === null) return null;
  return avatarSet === 'mesoamerica' ? shape + WEMBLET_AVATAR_VARIANT_NAMES.length : shape;
}

/** Selecting another design applies its own color. The current design keeps the bot's color. */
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

/** Removes the design but keeps the color. A photo is replaced by the first color. */
export const plainAvatarChoice = ({ color }: AvatarChoice): AvatarChoice => ({
  avatarSet: 'wemblet',
  color: avatarColor(color),
});

/** Returns the same avatar if it already belongs to the set. */
export const withWembletSet = (avatar: AvatarChoice): AvatarChoice =>
  avatar.avatarSet === 'wemblet' && parseBotAvatarValue(avatar.color).kind !== 'image'
    ? avatar
    : plainAvatarChoice(avatar);
