/*
 * Validates and normalizes the requests with which past messages are searched and read. Search
 * terms pass through trimming, removal of repeats and a byte limit, in that order, and date
 * boundaries become ISO strings in UTC. A search takes either one query or a list, while a read
 * starts from a message id.
 */
import * as v from 'valibot';
import { Id, IsoDate, isDay, listOf, rules, trimmedText, wholeNumber } from '../shared/fields';
import { utf8Length } from '../shared/textMeasures';

export const HISTORY_QUERIES_MAX_BYTES = 3000;

/** A date-time or a date, which becomes midnight UTC. */
const DateBoundary = v.pipe(
  v.string(),
  v.check((value) => isDay(value) || v.is(IsoDate, value), 'Invalid ISO date boundary'),
  v.transform((value) => new Date(value).toISOString()),
);

function withoutRepeats(queries: string[]) {
  // Lower-case copies are used only for comparing. ["Foo", "bar", "foo"] gives ["Foo", "bar"]: the
  // third entry is first found at index 0 and is dropped, so the first spelling and the order
  // remain.
  const folded = queries.map((query) => query.toLowerCase());
  return queries.filter((_, index) => folded.indexOf(folded[index]!) === index);
}

/** Search queries. Duplicates are removed, ignoring case. */
export const HistoryQueriesSchema = v.pipe(
  listOf(trimmedText(1, 500), 1, 5),
  v.transform((queries) => withoutRepeats(queries)),
  v.check(
    (queries) => utf8Length(JSON.stringify(queries)) <= HISTORY_QUERIES_MAX_BYTES,
    'History queries must fit within 3000 UTF-8 bytes combined',
  ),
);
/**
 * The byte limit counts the JSON text after repeats are removed, including quotes, commas and
 * brackets. Two different queries of 500 three-byte characters take 3000 + 7 bytes and are
 * refused, although each is short enough.
 */
export type HistoryQueries = v.InferInput<typeof HistoryQueriesSchema>;

const pageLimit = v.optional(wholeNumber(1, 20));

/** A bot's search in past messages. */
export const HistorySearchInputSchema = v.pipe(
  v.object({
    scope: v.optional(v.picklist(['this_chat', 'my_chats'])),
    botId: v.optional(Id),
    kinds: v.optional(listOf(v.picklist(['bot_messages', 'user_messages', 'bot_replies']), 1, 3)),
    queries: v.optional(HistoryQueriesSchema),
    offset: v.optional(wholeNumber(0, 10_000)),
    query: v.optional(trimmedText(1, 500)),
    before: v.optional(DateBoundary),
    after: v.optional(DateBoundary),
    beforeSeq: v.optional(wholeNumber(0)),
    limit: pageLimit,
  }),
  rules(({ query, queries }, refuse) => {
    // Equal results mean that both fields are missing or both are given.
    if ((query === undefined) === (queries === undefined))
      refuse('Provide exactly one of query or queries');
  }),
);
export type HistorySearchInput = v.InferInput<typeof HistorySearchInputSchema>;

/** Requests the messages around a search result, and the runs and files that resulted from it. */
export const HistoryReadInputSchema = v.object({
  messageId: Id,
  threadId: v.optional(Id),
  linkedRunId: v.optional(Id),
  runAfterId: v.optional(Id),
  artifactAfterId: v.optional(Id),
  outcomeAfterSeq: v.optional(wholeNumber(0)),
  textOffset: v.optional(wholeNumber(0)),
  direction: v.optional(v.picklist(['around', 'older', 'newer'])),
  limit: pageLimit,
});
export type HistoryReadInput = v.InferInput<typeof HistoryReadInputSchema>;
