import * as v from 'valibot';
import { integer, numberFrom, text, trimmedText } from '../../shared/fields';

// Shared by the plans, orders and searches of the studio.

/** An id, a key or the signature of a timeline. @internal */
export const StudioId = text(1, 240);

/** @internal */
export const Quality = v.picklist(['low', 'medium', 'high']);
/** @internal */
export const AspectRatio = v.picklist(['9:16', '16:9']);

/** @internal */
export const time = numberFrom(0);
/** @internal */
export const above0 = v.pipe(time, v.gtValue(0));

/** Prompt for generating a clip. @internal */
export const ClipPrompt = trimmedText(1, 2400);

/** Progress of an order. @internal */
export const orderProgress = <const M extends readonly string[]>(modes: M) =>
  v.object({
    runId: StudioId,
    status: v.picklist(['running', 'completed', 'failed']),
    mode: v.picklist(modes),
    total: integer,
    done: integer,
    scenes: v.optional(
      v.array(
        v.object({
          id: StudioId,
          status: v.picklist(['queued', 'running', 'saved', 'failed', 'skipped']),
        }),
      ),
    ),
    error: v.optional(v.string()),
  });
