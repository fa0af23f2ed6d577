/*
 * Turns the names in responses, thread events and message blocks into display text, and turns
 * displayed records back into received ones. `displayIdentityResult` picks a rule by procedure
 * path; the rules are small functions that `withFields`, `withName` and `each` combine into nested
 * ones for the given labels. A rule copies a record before changing it and attaches the received
 * names to the copy. Later calls start from those names, so labeling can be repeated with other
 * labels, and `identitySource` can undo it. Unchanged parts keep their object identity throughout.
 */
import type { IdentityLabels } from '@wemblix/i18n';
import { isRecord } from '../state/fields';

// Names of bots, spaces and users may be empty or opaque ids. They are replaced by generic labels
// before they are displayed. The received values are kept under a symbol, so that a cached record
// can be labeled again in another language.

const OPAQUE_NAMES = [
  /^__[\w-]+__$/,
  /^[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}$/i,
  /^(?=.*\d)(?:c[a-z\d]{24}|[a-z][a-z\d]{23})$/,
];
/**
 * Requires a lowercase letter, an uppercase letter and a digit among at least 20 characters, so a
 * long lowercase name with hyphens doesn't match.
 */
const MIXED_IDENTIFIER = /^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)[\w-]{20,}$/;
/**
 * Exempts names made of words and digits from the mixed pattern only: `AnnualTeam2024Reviews` has
 * 21 characters of all three kinds but splits into Annual, Team, 2024 and Reviews. A match in
 * `OPAQUE_NAMES` still counts as opaque.
 */
const READABLE = /^[A-Za-z_-]+\d+$|^[A-Za-z][a-z]+(?:[A-Z][a-z]+|\d|[_-](?:[A-Z][a-z]+|[a-z]+))*$/;

/** Whether the name is an id that means nothing to users. */
export const isOpaqueName = (text: string): boolean =>
  OPAQUE_NAMES.some((pattern) => pattern.test(text)) ||
  (MIXED_IDENTIFIER.test(text) && !READABLE.test(text));

/**
 * Has no `g` flag, so `test` and `exec` keep no position between calls and the constant can be
 * shared.
 */
const LETTER_OR_DIGIT = /[\p{L}\p{N}]/u;

/** Returns the trimmed name, or the fallback if it is empty or opaque. */
export function displayName(name: string | null | undefined, fallback: string): string {
  const trimmed = name?.trim() ?? '';
  // Text such as `—…` isn't empty but has no letter or digit, so it gets the fallback as well.
  return LETTER_OR_DIGIT.test(trimmed) && !isOpaqueName(trimmed) ? trimmed : fallback;
}

export interface AccountDisplay {
  label: string;
  /** Shown in an avatar without an image. */
  initial: string | null;
  image: string | null;
}

/** Labels an account with its name, or with its email address if the name only repeats that. */
export function accountDisplay(
  account: { email?: string | null; name?: string | null; image?: string | null },
  fallback: string,
): AccountDisplay {
  const email = account.email?.trim() ?? '';
  // With an empty fallback, an opaque name is treated like a missing one and the email address
  // takes its place.
  const name = displayName(account.name, '');
  const address = email.toLowerCase();
  const repeatsAddress = [address, address.split('@')[0]].includes(name.toLowerCase());
  const label = (!repeatsAddress && name) || email || fallback;
  return {
    label,
    initial: LETTER_OR_DIGIT.exec(label)?.[0].toUpperCase() ?? null,
    image: account.image ?? null,
  };
}

/** Enumerable, so that a spread copies it. JSON omits symbols. */
const SOURCES = Symbol('identitySources');
/**
 * Keyed by field name. `displayed` is kept next to `source` because comparing it with the current
 * value is the only way to notice an edit.
 */
type Sources = Record<string, { source: unknown; displayed: unknown }>;
type IdentityRecord = Record<string, unknown> & { [SOURCES]?: Sources };

/**
 * Only the static type is wider than that of `isRecord`; the check at run time is the same.
 */
const isIdentityRecord = isRecord as (value: unknown) => value is IdentityRecord;
const isNameLike = (value: unknown) => typeof value === 'string' || value == null;

/** Returns the received value of a field, unless the displayed one was edited. */
export function identitySourceField(record: object, field: string): unknown {
  const { [field]: current, [SOURCES]: sources } = record as IdentityRecord;
  const entry = sources && Object.hasOwn(sources, field) ? sources[field] : undefined;
  // With the source `''` displayed as `Bot`, a current value of `Bot` yields `''`, while `Zed`
  // yields `Zed`.
  return entry && entry.displayed === current ? entry.source : current;
}

/** Stores the received names with an edited copy. Returns the copy. */
export function preserveIdentitySource<Edited extends object>(
  received: object,
  edited: Edited,
  fields: readonly string[] = Object.keys(edited),
): Edited {
  // The same object already holds its sources, and writing to it would modify the received record.
  if ((received as object) === edited) return edited;
  const before = received as IdentityRecord;
  const after = edited as IdentityRecord;
  const sources: Sources = {};
  for (const field of fields) {
    const displayed = after[field];
    // Reads through any earlier label: if `Bot` stood for `''` and is now `Agent`, the new entry
    // again has the source `''`.
    const source = identitySourceField(before, field);
    const isReplaced = displayed !== before[field];
    // A replaced value that isn't a string, such as a rebuilt list, is skipped because its records
    // carry their own sources. An unchanged value needs an entry only if it already stands for a
    // different source.
    if (isReplaced ? typeof displayed !== 'string' : source === displayed) continue;
    if (Object.hasOwn(before, field) && isNameLike(source)) sources[field] = { source, displayed };
  }
  // Assigns a new object instead of adding to the existing one, which a spread copy shares with
  // the received record.
  if (Object.keys(sources).length) after[SOURCES] = sources;
  return edited;
}

/** Returns the value as received. Parts without replaced names keep their object identity. */
export function identitySource<Value>(value: Value): Value {
  if (Array.isArray(value)) return sameOrMapped(value, identitySource) as Value;
  if (!isIdentityRecord(value)) return value;
  let copy: IdentityRecord | undefined;
  if (value[SOURCES]) {
    // The symbol is removed from a copy, so the displayed record can still be restored or labeled
    // again.
    copy = { ...value };
    delete copy[SOURCES];
  }
  // `Object.keys` skips symbols, so the stored sources are not visited as if they were a field.
  for (const field of Object.keys(value)) {
    // Restores the field itself first, then any records nested in it. It reads from `value`
    // because the copy no longer has the sources.
    const source = identitySource(identitySourceField(value, field));
    if (source === value[field]) continue;
    copy ??= { ...(value as IdentityRecord) };
    copy[field] = source;
  }
  return (copy as Value | undefined) ?? value;
}

/**
 * Returns the given list if every item came back identical, so that an unchanged list doesn't look
 * new to code that compares references.
 */
function sameOrMapped(list: readonly unknown[], map: (item: unknown) => unknown) {
  const mapped = list.map((item) => map(item));
  return mapped.some((item, index) => item !== list[index]) ? mapped : list;
}

/** Maps a received value to the displayed one. */
type Rule = (value: unknown) => unknown;

const named =
  (fallback: string): Rule =>
  (value) =>
    displayName(typeof value === 'string' ? value : null, fallback);
/**
 * Null stays null, so a thread whose `groupName` is null isn't labeled as a group.
 */
const unlessNull =
  (rule: Rule): Rule =>
  (value) =>
    value === null ? null : rule(value);
const hasId = (value: unknown) => isRecord(value) && typeof value.id === 'string';

/** Omits malformed items: a list is processed as a whole before it is rendered. */
const each =
  (rule: Rule, isListed: (item: unknown) => boolean = hasId): Rule =>
  (value) =>
    Array.isArray(value)
      ? sameOrMapped(value.every(isListed) ? value : value.filter(isListed), rule)
      : value;

/**
 * Stricter than `hasId`: a message without a block list is dropped from its thread.
 */
const isMessage = (value: unknown) => hasId(value) && Array.isArray(Object(value).blocks);

const withFields =
  (fields: Readonly<Record<string, Rule>>): Rule =>
  (value) => {
    // Lets null, undefined and other values without fields pass, so an optional nested record
    // needs no check by the caller.
    if (!isIdentityRecord(value)) return value;
    let copy: IdentityRecord | undefined;
    for (const [field, rule] of Object.entries(fields)) {
      // An absent field is not added, so one rule can serve responses that contain only some of
      // its fields.
      if (!Object.hasOwn(value, field)) continue;
      // The rule receives the source, not the current text. Given `Bot`, it would accept that as a
      // real name and never switch to `Agent`.
      const displayed = rule(identitySourceField(value, field));
      if (displayed === value[field]) continue;
      // Copied at the first difference only; a record without one is returned as it is.
      copy ??= { ...value };
      copy[field] = displayed;
    }
    return copy ? preserveIdentitySource(value, copy) : value;
  };

/** For records that need a name: a missing one is replaced by the label, too. */
const withName = (label: string, others: Readonly<Record<string, Rule>> = {}): Rule => {
  // `name` comes last, so an entry in `others` can't override it.
  const rule = withFields({ ...others, name: named(label) });
  return (value) =>
    rule(isRecord(value) && value.name === undefined ? { ...value, name: '' } : value);
};

type BlockLabels = Pick<IdentityLabels, 'bot' | 'member' | 'subagent'>;
/**
 * Maps a block kind to the field that holds its name and to the label that replaces it.
 */
const BLOCK_NAMES: Readonly<Record<string, [field: string, label: keyof BlockLabels]>> = {
  bot_message_sent: ['toBotName', 'bot'],
  bot_message_received: ['fromBotName', 'bot'],
  subagent: ['name', 'subagent'],
  child_bot: ['name', 'bot'],
  channel_message: ['fromLabel', 'member'],
};

/** Returns a message block with display names. */
export function displayMessageBlock<Block>(
  block: Block,
  labels: BlockLabels = { bot: 'Bot', member: 'Member', subagent: 'subagent' },
): Block {
  // `Object` turns null into an empty object, so a malformed block gets the kind `undefined` and
  // no label.
  const kind = String(Object(block).kind);
  if (!Object.hasOwn(BLOCK_NAMES, kind)) return identitySource(block);
  const [field, label] = BLOCK_NAMES[kind]!;
  return withFields({ [field]: named(labels[label]) })(block) as Block;
}

/**
 * Built for each call because the rules hold the labels of one language. Simple rules come first,
 * since `group` uses `member` and `space` uses `bot`, `group` and `section`.
 */
function recordRules(labels: IdentityLabels) {
  // An unusable title becomes empty rather than a label: unlike a name, it may be missing.
  const bot = withName(labels.bot, { title: named('') });
  const member = withName(labels.bot);
  // Members only need to be records; the default check of `each` would drop those without an id.
  const group = withName(labels.group, { members: each(member, isRecord) });
  const section = withName(labels.chats);
  const routine = withName(labels.routine);
  const space = withName(labels.space, {
    bots: each(bot),
    groups: each(group),
    botSections: each(section),
    externalConversations: each((conversation) => conversation),
  });
  const message = withFields({
    blocks: each((block) => displayMessageBlock(block, labels), isRecord),
  });
  const thread = withFields({
    groupName: unlessNull(named(labels.group)),
    members: each(member, isRecord),
    messages: each(message, isMessage),
  });
  const run = withFields({
    botName: named(labels.bot),
    groupName: unlessNull(named(labels.group)),
    agentMessage: withFields({ fromBotName: named('') }),
  });
  const searchHit: Rule = (hit) => {
    const { kind, groupId } = Object(hit);
    // Other kinds yield `false`, which adds nothing when spread, so a `file` hit keeps its title
    // even if it is empty.
    const title =
      kind === 'conversation' || kind === 'message'
        ? { title: named(groupId ? labels.group : labels.bot) }
        : kind === 'routine' && { title: named(labels.routine) };
    const fields = { botName: named(labels.bot), groupName: named(labels.group), ...title };
    return withFields(fields)(hit);
  };
  const channel = withFields({ name: named(labels.group) });
  const connection = withFields({
    peerBotName: named(labels.bot),
    peerOwnerLabel: named(labels.owner),
  });
  // The label depends on the individual comment, so the rule is assembled per value.
  const comment: Rule = (value) =>
    withFields({ authorName: named(Object(value).authorBotId ? labels.bot : labels.member) })(
      value,
    );
  const botName = withFields({ botName: named(labels.bot) });
  return {
    bot,
    botName,
    channel,
    comment,
    connection,
    group,
    routine,
    run,
    searchHit,
    section,
    space,
    thread,
  };
}

type RecordRules = ReturnType<typeof recordRules>;
type RecordName = keyof RecordRules;

/** Procedures that return one record, or a list of them. */
const RECORD_RESPONSES: Readonly<Record<string, RecordName | [RecordName]>> = {
  'spaces/create': 'space',
  'spaces/createWithTeam': 'space',
  'spaces/rename': 'space',
  'bots/list': ['bot'],
  'bots/listArchived': ['bot'],
  'bots/get': 'bot',
  'bots/create': 'bot',
  'bots/update': 'bot',
  'bots/duplicate': 'bot',
  'bots/restoreInstructions': 'bot',
  'bots/setComputer': 'bot',
  'groups/list': ['group'],
  'groups/listArchived': ['group'],
  'groups/get': 'group',
  'groups/create': 'group',
  'groups/update': 'group',
  'groups/duplicate': 'group',
  'botSections/list': ['section'],
  'botSections/create': 'section',
  'botSections/update': 'section',
  'routines/list': ['routine'],
  'routines/create': 'routine',
  'routines/update': 'routine',
  'threads/get': 'thread',
  'threads/messages': 'thread',
  'messaging/identities/setBot': 'botName',
  'messaging/channels/list': ['channel'],
  'messaging/channels/respond': 'channel',
  'messaging/connections/list': ['connection'],
  'messaging/connections/respond': 'connection',
  'tickets/comments': ['comment'],
  'tickets/comment': 'comment',
};

/** Procedures that return records in fields. */
const COMPOSED_RESPONSES: Readonly<
  Record<string, (rules: RecordRules, labels: IdentityLabels) => Rule>
> = {
  // `thread` is a single record and is therefore not wrapped in `each`.
  bootstrap: ({ bot, group, section, space, routine, thread }) =>
    withFields({
      bots: each(bot),
      archivedBots: each(bot),
      groups: each(group),
      archivedGroups: each(group),
      botSections: each(section),
      spaces: each(space),
      routines: each(routine),
      thread,
    }),
  'spaces/list': ({ space }) => withFields({ current: space, spaces: each(space) }),
  'routines/listForMentions': ({ routine }) =>
    each(withFields({ routines: each(routine) }), isRecord),
  'runs/list': ({ run }) => withFields({ runs: each(run, isRecord) }),
  'search/query': ({ searchHit }) => withFields({ hits: each(searchHit, isRecord) }),
  'messaging/status': ({ botName, channel, connection }) =>
    withFields({
      identities: each(botName),
      channels: each(channel),
      connections: each(connection),
    }),
  'computer/status': (_, labels) => withFields({ busyBotName: unlessNull(named(labels.bot)) }),
};

/** Returns the response of a procedure with display names. */
export function displayIdentityResult<Output>(
  path: readonly string[],
  output: Output,
  labels: IdentityLabels,
): Output {
  const procedure = path.join('/');
  const composed = COMPOSED_RESPONSES[procedure];
  if (composed) return composed(recordRules(labels), labels)(output) as Output;
  const response = RECORD_RESPONSES[procedure];
  // Procedures in neither table return their output untouched.
  if (!response) return output;
  const rules = recordRules(labels);
  // A name in brackets stands for a list: `['bot']` applies the bot rule to each item and drops
  // items without a string id.
  const rule = typeof response === 'string' ? rules[response] : each(rules[response[0]]);
  return rule(output) as Output;
}

/** Returns a thread event with display names. */
export function displayIdentityEvent<Event extends { type: string; payload?: unknown }>(
  event: Event,
  labels: IdentityLabels,
): Event {
  // Only `thread.subagent` events have their own name labeled; for other types, `name` passes
  // through unchanged.
  const payload = withFields({
    blocks: each((block) => displayMessageBlock(block, labels), isRecord),
    ...(event.type === 'thread.subagent' && { name: named(labels.subagent) }),
  })(event.payload);
  // The event is a new object even if its payload is unchanged.
  return { ...event, payload };
}
