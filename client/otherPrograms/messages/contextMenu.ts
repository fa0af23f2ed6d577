// The menu of a message in the format of native context menus.
import { MESSAGE_REACTIONS, type MessageReaction } from '@wemblix/schema/thread';

/** The ids of the entries, which are also the names of their symbols. */
export const messageMenuSymbols = [
  'reply',
  'copy',
  'react',
  'quote',
  'speak',
  'select',
  'unread',
] as const;
type MessageMenuSymbol = (typeof messageMenuSymbols)[number];

export interface ContextMenuEntry {
  id: string;
  title: string;
  symbol?: MessageMenuSymbol;
  /** Renders the subactions as a section instead of a submenu. */
  displayInline?: boolean;
  subactions?: ContextMenuEntry[];
}

const REACTION_PREFIX = 'reaction:';

export const messageMenuReactionId = (emoji: string): string => REACTION_PREFIX + emoji;

export const messageMenuReaction = (id: string): string | undefined =>
  id.startsWith(REACTION_PREFIX) ? id.slice(REACTION_PREFIX.length) : undefined;

interface ContextMenuOptions {
  labels: Record<MessageMenuSymbol, string>;
  reactions?: readonly MessageReaction[];
  /** "Reply" is included unless false, "Copy" always. */
  include: Partial<Record<Exclude<MessageMenuSymbol, 'copy'>, boolean>>;
}

export function buildMessageContextMenu({
  labels,
  reactions = MESSAGE_REACTIONS,
  include,
}: ContextMenuOptions): ContextMenuEntry[] {
  const entry = (id: MessageMenuSymbol): ContextMenuEntry => ({
    id,
    title: labels[id],
    symbol: id,
  });
  const included = (...ids: (keyof typeof include)[]) => ids.filter((id) => include[id]).map(entry);
  const secondary = included('quote', 'speak', 'select');
  const emoji = reactions.map((title) => ({ id: messageMenuReactionId(title), title }));
  return [
    ...(include.reply === false ? [] : [entry('reply')]),
    ...included('unread'),
    entry('copy'),
    ...included('react').map((react) => ({ ...react, subactions: emoji })),
    ...(secondary.length
      ? [{ id: 'secondary', title: '', displayInline: true, subactions: secondary }]
      : []),
  ];
}
