/*
 * Turns a timeline file into a small record and that record into one translated line of text. A
 * file that fails to parse gives undefined, so callers have to check the summary before they ask
 * for its line.
 */
import type { t as translate } from '@wemblix/i18n';
import { parseVideoTimelineJson } from '@wemblix/schema/video';

import { formatVideoTime } from './names';

export interface VideoTimelineSummary {
  title: string;
  scenes: number;
  /** In seconds. */
  duration: number;
}

/** Returns undefined if the file is invalid. */
export function videoTimelineSummary(file: string | Uint8Array): VideoTimelineSummary | undefined {
  const result = parseVideoTimelineJson(file);
  if (!result.ok) return;
  const { title, scenes, duration } = result.timeline;
  return { title, scenes: scenes.length, duration };
}

/** "Trailer · 12 scenes · 1:05" */
export function videoTimelineSummaryLine(
  { title, scenes, duration }: VideoTimelineSummary,
  t: typeof translate,
): string {
  // Only exactly 1 takes the singular, so 0 scenes reads as a plural.
  const count = t(scenes === 1 ? '{count} scene' : '{count} scenes', { count: scenes });
  return [title, count, formatVideoTime(duration, 0)].join(' · ');
}
