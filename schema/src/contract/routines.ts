/*
 * Declares the oRPC contract for a bot's routines and the list of runs. Routines are listed by bot
 * but changed, removed and tested by `routineId`. History is read in pages, with `before` as the
 * cursor and a limited page size.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  CreateRoutineInput,
  MessageProvider,
  ROUTINE_HISTORY_PAGE_SIZE,
  ROUTINE_MENTION_BATCH_MAX,
  RoutineHistorySchema,
  RoutineRunCursorSchema,
  RoutineSchema,
  RoutineWatchSchema,
} from '../routines/routine';
import { RunsListOutputSchema } from '../routines/run';
import { ThinkingLevelSchema } from '../shared/baseTypes';
import { Id, IsoDate, listOf, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import { TimeZoneSchema } from '../shared/timeZones';
import { botInput, ClientNonce, ok } from './replies';

const routineInput = v.object({ routineId: Id });

/**
 * A partial change: an omitted field stays undefined, while null is a value of its own for the
 * model fields, `messageProvider` and `watch`.
 */
const UpdateRoutineInput = v.pipe(
  v.object({
    routineId: Id,
    name: v.optional(v.string()),
    prompt: v.optional(v.string()),
    crons: v.optional(v.array(text(1))),
    timezone: v.optional(TimeZoneSchema),
    active: v.optional(v.boolean()),
    notify: v.optional(v.boolean()),
    webhookEnabled: v.optional(v.boolean()),
    githubEnabled: v.optional(v.boolean()),
    messageProvider: v.nullish(MessageProvider),
    modelProvider: v.nullish(trimmedText(1, 80)),
    modelId: v.nullish(trimmedText(1, 200)),
    thinkingLevel: v.nullish(ThinkingLevelSchema),
    runAt: v.optional(IsoDate),
    watch: v.nullish(RoutineWatchSchema),
  }),
  rules((change, refuse) => {
    const { crons, webhookEnabled, githubEnabled, messageProvider, watch } = change;
    const switchedOff = webhookEnabled === false && githubEnabled === false;
    // Refuses only a request that switches off all five triggers itself. An omitted trigger is
    // undefined and fails its comparison, so the change passes, as the schema can't know what the
    // stored routine has. With `crons: []`, both flags false and `messageProvider: null`, leaving
    // out `watch` is accepted and `watch: null` is not.
    if (crons?.length === 0 && switchedOff && messageProvider === null && watch === null)
      refuse('Add a schedule, webhook, GitHub, message, or change trigger', 'crons');
  }),
);

/** @internal */
export const routines = {
  listForMentions: oc
    .input(v.object({ botIds: listOf(Id, 1, ROUTINE_MENTION_BATCH_MAX) }))
    .output(v.array(v.object({ botId: Id, routines: v.array(RoutineSchema) }))),
  list: oc.input(botInput).output(v.array(RoutineSchema)),
  history: oc
    .input(
      v.object({
        routineId: Id,
        before: v.optional(RoutineRunCursorSchema),
        limit: v.optional(wholeNumber(1, ROUTINE_HISTORY_PAGE_SIZE)),
      }),
    )
    .output(RoutineHistorySchema),
  create: oc.input(CreateRoutineInput).output(RoutineSchema),
  update: oc.input(UpdateRoutineInput).output(RoutineSchema),
  remove: oc.input(routineInput).output(ok),
  testRun: oc
    .input(v.object({ routineId: Id, clientNonce: v.optional(ClientNonce) }))
    .output(v.object({ runId: Id })),
};

/** @internal */
export const runs = {
  list: oc
    .input(v.object({ filter: v.picklist(['active', 'recent']) }))
    .output(RunsListOutputSchema),
};
