import type { t as translate } from '@wemblix/i18n';
import type { ModelApiProtocol } from '@wemblix/schema/models';
import type { ThinkingLevel } from '@wemblix/schema/shared';

/** Levels that a custom model server may support. */
export const COMPATIBLE_THINKING_LEVELS = [
  'minimal',
  'low',
  'medium',
  'high',
  'xhigh',
  'max',
] as const satisfies ThinkingLevel[];

export const compatibleThinkingLevels = (protocol: ModelApiProtocol): readonly ThinkingLevel[] =>
  protocol === 'anthropic-messages'
    ? COMPATIBLE_THINKING_LEVELS.slice(0, 4)
    : COMPATIBLE_THINKING_LEVELS;

/**
 * The level that is used for a model: the next higher one that it supports, or else the next lower
 * one. Null is the model's default. Without a list, all levels are supported. A level that this
 * version doesn't know is kept.
 */
export function clampCatalogThinkingLevel(
  level: ThinkingLevel | null | undefined,
  supported?: readonly ThinkingLevel[],
): ThinkingLevel | null {
  if (!level || level === 'off') return null;
  if (!supported) return level;
  const order: readonly ThinkingLevel[] = COMPATIBLE_THINKING_LEVELS;
  const place = order.indexOf(level);
  if (place < 0) return supported.some((other) => other !== 'off') ? level : null;
  const byNearness = [...order.slice(place), ...order.slice(0, place).reverse()];
  return byNearness.find((other) => supported.includes(other)) ?? null;
}

export function thinkingLevelLabel(level: string, t: typeof translate): string {
  switch (level) {
    case 'minimal':
      return t('Minimal');
    case 'low':
      return t('Low');
    case 'medium':
      return t('Medium');
    case 'high':
      return t('High');
    case 'xhigh':
      return t('Extra high');
    case 'max':
      return t('Max');
    default:
      return level.charAt(0).toUpperCase() + level.slice(1);
  }
}
