import { WEMBLET_AVATAR_VARIANT_COLORS, WEMBLET_AVATAR_VARIANT_NAMES } from './classicAvatarArt';
import { HERITAGE_AVATAR_COLORS, HERITAGE_AVATAR_NAMES } from './heritageAvatarArt';

/** The mascot of every new bot, and the one that greets at sign-in. */
export const PRIMARY_WEMBLET_AVATAR = {
  name: 'Pemsa',
  avatarSet: 'wemblet',
  avatarValue: '#FF5EB1::shape_0',
} as const;

/** The mascots of the "wemblet" set by shape index: the classic figures, then the heritage ones. */
export const WEMBLET_AVATAR_NAMES = [...WEMBLET_AVATAR_VARIANT_NAMES, ...HERITAGE_AVATAR_NAMES];
export const WEMBLET_AVATAR_COLORS = [...WEMBLET_AVATAR_VARIANT_COLORS, ...HERITAGE_AVATAR_COLORS];
