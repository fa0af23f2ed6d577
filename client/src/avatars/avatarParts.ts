import { type BotAvatarSet, parseBotAvatarValue } from '@wemblix/schema/bots';
import { BOT_COLORS } from '@wemblix/schema/shared';

// An avatar value as the editor takes it apart and puts it together again.

const shaped = (color: string, shape: number) => `${color}::shape_${shape}`;

export function avatarColor(value: string): string {
  const avatar = parseBotAvatarValue(value);
  return avatar.kind === 'color' || avatar.kind === 'shape' ? avatar.color : BOT_COLORS[0];
}

/** The number of the shape within its set; null for a value without one. */
export function avatarShape(value: string, set?: BotAvatarSet): number | null {
  const avatar = parseBotAvatarValue(value, set);
  return avatar.kind === 'shape' ? avatar.shapeIndex : null;
}

export const isAvatarPhoto = (value: string) => parseBotAvatarValue(value).kind === 'image';

/** The value in another colour. Its shape stays, a photo goes. */
export function withAvatarColor(value: string, color: string, set?: BotAvatarSet): string {
  const shape = avatarShape(value, set);
  return shape === null ? color : shaped(color, shape);
}

/** The value in another shape. Its colour stays. */
export const withAvatarShape = (value: string, shape: number) => shaped(avatarColor(value), shape);
