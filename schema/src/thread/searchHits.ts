/*
 * Validates the results of a search, where a hit belongs to either a bot chat or a group chat.
 * Object fields are checked first, then a rule compares the two chat ids; the output schema wraps
 * at most 25 hits.
 */
import * as v from 'valibot';
import { Id, listOf, rules, wholeNumber } from '../shared/fields';

export const SearchHitKindSchema = v.picklist([
  'conversation',
  'message',
  'file',
  'link',
  'routine',
]);
export type SearchHitKind = v.InferInput<typeof SearchHitKindSchema>;

/** A search result in the chat of a bot or a group. */
export const SearchHitSchema = v.pipe(
  v.object({
    kind: SearchHitKindSchema,
    botId: v.optional(Id),
    botName: v.optional(v.string()),
    groupId: v.optional(Id),
    groupName: v.optional(v.string()),
    title: v.string(),
    snippet: v.string(),
    messageId: v.optional(Id),
    seq: v.optional(wholeNumber(0)),
    artifactId: v.optional(Id),
    routineId: v.optional(Id),
    url: v.optional(v.string()),
  }),
  rules(({ botId, groupId }, refuse) => {
    // Negation turns both ids into booleans, so they are equal when both or neither are set.
    // Either way the issue lands on `botId`.
    if (!botId === !groupId) refuse('Provide exactly one of botId or groupId', 'botId');
  }),
);
export type SearchHit = v.InferInput<typeof SearchHitSchema>;

export const SearchQueryOutputSchema = v.object({ hits: listOf(SearchHitSchema, 0, 25) });
export type SearchQueryOutput = v.InferInput<typeof SearchQueryOutputSchema>;
