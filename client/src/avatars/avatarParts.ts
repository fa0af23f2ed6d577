import { type BotAvatarSet, parseBotAvatarValue } from '@wemblix/schema/bots';
import { BOT_COLORS } from '@wemblix/schema/shared';

const shaped = (color: string, shape: number) => `${color}::shape_${shape}`;

export function avatarColor(value: string): string {
  const avatar = parseBotAvatarValue(value);
  return avatar.kind === 'color' || avatar.kind === 'shape' ? avatar.color : BOT_COLORS[0];
}

/** The shape index within the set, or null if the value has no shape. */
export function avatarShape(value: string, set?: BotAvatarSet): number | null {
  const avatar = parseBotAvatarValue(value, set);
  return avatar.kind === 'shape' ? avatar.shapeIndex : null;
}

export const isAvatarPhoto = (value: string) => parseBotAvatarValue(value).kind === 'image';

/** Changes the color and keeps the shape. Replaces a photo. */
export function withAvatarColor(value: string, color: string, set?: BotAvatarSet): string {
  const shape = avatarShape(value, set);
  return shape === null ? color : shaped(color, shape);
}

export const withAvatarShape = (value: string, shape: number) => shaped(avatarColor(value), shape);
