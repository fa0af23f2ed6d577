import type { MentionTarget } from '@wemblix/schema/contract';
import { composerMentionSpans } from '../markdown/mentionLinks';
import type { ComposerMentionKind, PromptMention } from './mentionBindings';
import { CATALOG_MENTION } from './mentionOptions';
import type { TextRange } from './textEdits';

// Decides what happens when a prompt is sent. Mentioned bots stay in the text, since that is how
// they are addressed. Other mentions are removed from the text: a group receives the message, a
// routine is run, and a connector is added to the request.

interface Named {
  name: string;
}

const cut = (text: string, { start, end }: TextRange) => text.slice(0, start) + text.slice(end);

/** Removes the duplicate spaces that a deleted word leaves. */
const withTidyBlanks = (text: string) =>
  text.replace(/[^\S\r\n]+/g, ' ').replace(/ (?=[\r\n])/g, '');

/** Removes each "@name" of the mention, except within longer names of other targets. */
export function removeComposerMention(
  text: string,
  mention: Named,
  targets: readonly Named[] = [],
): string {
  const name = mention.name.trim().toLowerCase();
  return composerMentionSpans(text, [...targets, mention])
    .filter((span) => span.name === name)
    .reduceRight(cut, text);
}

export const stripMentionToken = (
  text: string,
  name: string,
  targets: readonly Named[] = [],
): string =>
  name.trim() ? withTidyBlanks(removeComposerMention(text, { name }, targets)).trim() : text.trim();

/** Removes the mentions of these kinds from a prompt. */
export function stripMentionKinds(
  text: string,
  mentions: readonly PromptMention[],
  kinds: readonly ComposerMentionKind[],
): string {
  const stripped = mentions.filter(({ kind }) => kinds.includes(kind));
  const ranges = stripped
    .flatMap(({ name, ranges = [] }) =>
      ranges.filter(({ start, end }) => start >= 0 && text.slice(start, end) === `@${name}`),
    )
    .sort((a, b) => b.start - a.start);

  let result = text;
  let free = text.length;
  for (const range of ranges) {
    if (range.end > free) continue;
    result = cut(result, range);
    free = range.start;
  }
  for (const { name, ranges: known } of stripped)
    if (!known) result = stripMentionToken(result, name, mentions);
  return (ranges.length ? withTidyBlanks(result) : result).trim();
}

export interface PartitionedMentions {
  bots: PromptMention[];
  groups: PromptMention[];
  routines: PromptMention[];
  connectors: PromptMention[];
  everyone: boolean;
}

export function partitionComposerMentions(mentions: readonly PromptMention[]): PartitionedMentions {
  const ofKind = (wanted: ComposerMentionKind) => mentions.filter(({ kind }) => kind === wanted);
  return {
    bots: ofKind('bot'),
    groups: ofKind('group'),
    routines: ofKind('routine'),
    connectors: ofKind('connector'),
    everyone: ofKind('everyone').length > 0,
  };
}

/** The mentions of a request. "everyone" is omitted: the server finds it in the text. */
export const toThreadMentionPayload = (mentions: readonly PromptMention[]): MentionTarget[] =>
  mentions.flatMap(({ kind, id, connectionId, authStatus }) => {
    if (kind === 'everyone') return [];
    if (kind !== 'connector') return { kind, id };
    const connection = connectionId || (authStatus === 'needs_auth' ? '' : id);
    return connection && !connection.startsWith(CATALOG_MENTION) ? { kind, id: connection } : [];
  });

export const needsAuthConnectorNames = (mentions: readonly PromptMention[]): string[] =>
  mentions
    .filter(({ kind, authStatus }) => kind === 'connector' && authStatus === 'needs_auth')
    .map(({ name }) => name);

/** Tells the bot about connectors that it can use only after the user has signed in to them. */
export function connectorIntentLine(names: readonly string[]): string {
  const distinct = [...new Set(names.map((name) => name.trim()))].filter(Boolean);
  return distinct.length ? `Use these connectors if relevant: ${distinct.join(', ')}.` : '';
}

export const appendConnectorIntent = (text: string, names: readonly string[]): string =>
  [text.trim(), connectorIntentLine(names)].filter(Boolean).join('\n\n');

export interface ComposerSendPlan {
  /** The text to send, possibly empty. */
  trimmed: string;
  routineIds: string[];
  /** The first mentioned group, which receives the message instead. */
  rerouteGroupId: string | null;
  rerouteGroupName: string | null;
  mentionPayload: MentionTarget[];
  shouldSend: boolean;
  shouldOpenGroup: boolean;
  shouldRunRoutines: boolean;
  isNoOp: boolean;
}

export function resolveComposerSendPlan(input: {
  /** The serialized prompt. The ranges of `mentions` refer to it. */
  text: string;
  mentions: readonly PromptMention[];
  hasAttachments: boolean;
}): ComposerSendPlan {
  const { text, mentions, hasAttachments } = input;
  const { groups, routines, connectors } = partitionComposerMentions(mentions);
  const said = appendConnectorIntent(
    stripMentionKinds(text, mentions, ['group', 'routine', 'connector']),
    needsAuthConnectorNames(connectors),
  );
  const trimmed = said || connectors.map(({ name }) => `@${name}`).join(' ');
  const group = groups[0];
  const shouldSend = trimmed !== '' || hasAttachments;
  const shouldOpenGroup = group !== undefined;
  const shouldRunRoutines = routines.length > 0;
  return {
    trimmed,
    routineIds: [...new Set(routines.map(({ id }) => id))],
    rerouteGroupId: group?.id ?? null,
    rerouteGroupName: group?.name ?? null,
    mentionPayload: toThreadMentionPayload(
      mentions.filter(({ kind }) => kind !== 'group' && kind !== 'routine'),
    ),
    shouldSend,
    shouldOpenGroup,
    shouldRunRoutines,
    isNoOp: !shouldSend && !shouldOpenGroup && !shouldRunRoutines,
  };
}
