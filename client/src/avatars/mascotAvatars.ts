import { WEMBLET_AVATAR_VARIANT_COLORS, WEMBLET_AVATAR_VARIANT_NAMES } from './classicAvatarArt';
import { HERITAGE_AVATAR_COLORS, HERITAGE_AVATAR_NAMES } from './heritageAvatarArt';

/** The mascot of new bots and of the sign-in screen. */
export const PRIMARY_WEMBLET_AVATAR = {
  name: 'Pemsa',
  avatarSet: 'wemblet',
  avatarValue: '#FF5EB1::shape_0',
} as const;

/** Indexed by shape: first the classic figures, then the heritage designs. */
export const WEMBLET_AVATAR_NAMES = [...WEMBLET_AVATAR_VARIANT_NAMES, ...HERITAGE_AVATAR_NAMES];
export const WEMBLET_AVATAR_COLORS = [...WEMBLET_AVATAR_VARIANT_COLORS, ...HERITAGE_AVATAR_COLORS];
