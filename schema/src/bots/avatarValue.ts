import * as v from 'valibot';
import { text } from '../shared/fields';

/** The artwork for a bot's shapes and animations. */
export const BotAvatarSetSchema = v.picklist(['organic', 'classic', 'wemblet', 'mesoamerica']);
export type BotAvatarSet = v.InferInput<typeof BotAvatarSetSchema>;

export const DEFAULT_NEW_BOT_AVATAR_SET = 'wemblet';

/** Number of shapes in the "organic" and "classic" sets. Also used for unknown sets. */
export const BOT_AVATAR_SHAPE_COUNT = 8;
export const HERITAGE_AVATAR_SHAPE_COUNT = 12;
export const WEMBLET_AVATAR_SHAPE_COUNT = 18;

export const BOT_AVATAR_VALUE_MAX_LENGTH = 200_000;

const SHAPE_MARK = '::shape_';
const DEFAULT_SHAPE_COLOR = '#F97316';
const COLOR = /^#(?:[\da-f]{3}|[\da-f]{6})$/i;
const COLOR_WITH_SHAPE = /^#(?:[\da-fA-F]{3}|[\da-fA-F]{6})::shape_\d+$/;
const IMAGE = /^data:image\/(?:png|jpeg|webp|gif);base64,[A-Za-z\d+/]+={0,2}$/;

const hasAvatarForm = (value: string) =>
  COLOR.test(value) || COLOR_WITH_SHAPE.test(value) || IMAGE.test(value);

/** A color, a color with the index of a shape, or an image. */
export const BotAvatarValueSchema = v.config(
  v.pipe(text(1, BOT_AVATAR_VALUE_MAX_LENGTH), v.check(hasAvatarForm, 'Invalid bot avatar')),
  { abortPipeEarly: true },
);

export const isBotAvatarValue = (value: string | null | undefined) =>
  v.is(BotAvatarValueSchema, value);

export type ParsedBotAvatar =
  | { kind: 'image'; imageUrl: string }
  | { kind: 'color'; color: string }
  | { kind: 'shape'; color: string; shapeIndex: number }
  | { kind: 'other'; raw: string };

const shapeCount = (set: BotAvatarSet | undefined) => {
  if (set === 'wemblet') return WEMBLET_AVATAR_SHAPE_COUNT;
  return set === 'mesoamerica' ? HERITAGE_AVATAR_SHAPE_COUNT : BOT_AVATAR_SHAPE_COUNT;
};

/** Parses an avatar value. Accepts any string, since newer versions may use other formats. */
export function parseBotAvatarValue(value: string, set?: BotAvatarSet): ParsedBotAvatar {
  if (typeof value !== 'string') return { kind: 'other', raw: '' };
  if (value.startsWith('data:image/')) return { kind: 'image', imageUrl: value };
  const [color, index] = value.split(SHAPE_MARK);
  if (index === undefined)
    return COLOR.test(value) ? { kind: 'color', color: value } : { kind: 'other', raw: value };
  const shape = /^\d+$/.test(index) ? Number(index) : 0;
  return {
    kind: 'shape',
    color: color || DEFAULT_SHAPE_COLOR,
    shapeIndex: Number.isSafeInteger(shape) ? shape % shapeCount(set) : 0,
  };
}

/** Falls back to the default for unknown values. */
export const resolveBotAvatarSet = (value: unknown): BotAvatarSet =>
  v.is(BotAvatarSetSchema, value) ? value : 'organic';
