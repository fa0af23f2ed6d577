import {
  type BlockOfKind,
  canReactToThreadMessage,
  type ThreadMessage,
} from '@wemblix/schema/thread';
import { markdownCodeBlocks } from '../markdown/markdownParser';
import { blockTraits } from './blockKinds';
import { blockText, selectableMobileMessageText } from './messageText';
import { isQuotable } from './quotableText';

/** The actions on a message, with English labels, in the order of screen readers. */
export const MENU_ENTRY_LABELS = {
  reply: 'Reply',
  unread: 'Mark as unread',
  quote: 'Quote',
  react: 'React',
  speak: 'Speak message',
  select: 'Select text',
  copy: 'Copy',
  report: 'Report this',
  block: 'Block',
  copyCode: 'Copy code',
} as const;
export type MenuEntryName = keyof typeof MENU_ENTRY_LABELS;

/** The cards of the menu that a long press opens, with their entries and icons. */
export const MENU_GROUPS = [
  [
    { name: 'reply', icon: 'arrow-undo-outline' },
    { name: 'unread', icon: 'mail-unread-outline' },
    { name: 'quote', icon: 'chatbox-ellipses-outline' },
  ],
  [
    { name: 'copy', icon: 'copy-outline' },
    { name: 'report', icon: 'flag-outline' },
    { name: 'block', icon: 'ban-outline' },
    { name: 'select', icon: 'text-outline' },
    { name: 'speak', icon: 'volume-high-outline' },
  ],
] as const satisfies { name: MenuEntryName; icon: string }[][];

type MenuMessage = Pick<ThreadMessage, 'id' | 'role' | 'blocks'>;

interface MenuSituation {
  /** The conversation is archived or otherwise read-only. */
  readOnly?: boolean;
  /** The user already marked this message as unread. */
  markedUnread?: boolean;
  /** During a voice call, nothing else is read aloud. */
  onCall?: boolean;
}

export const channelMessageOf = ({
  blocks,
}: Pick<ThreadMessage, 'blocks'>): BlockOfKind<'channel_message'> | undefined =>
  blocks.find((block) => block.kind === 'channel_message');

/** The code of a message with exactly one code block. */
export function onlyCodeBlock(message: MenuMessage): string | undefined {
  const text = message.role === 'user' ? '' : blockText(message);
  // Rows call this while rendering: most texts can't contain code, and aren't parsed.
  if (!/`{3}|~{3}| {4}|\t/.test(text)) return undefined;
  const [code, ...more] = markdownCodeBlocks(text);
  return more.length ? undefined : code;
}

export function offeredMenuEntries(
  message: MenuMessage,
  { readOnly = false, markedUnread = false, onCall = false }: MenuSituation,
): MenuEntryName[] {
  const { id, role } = message;
  const isFromOutside = channelMessageOf(message) !== undefined;
  // Live messages take no reactions, whatever they contain.
  const isLive = !canReactToThreadMessage({ id, blocks: [] });
  const isOffered: Record<MenuEntryName, boolean> = {
    reply: !readOnly,
    unread: !readOnly && !markedUnread && !isLive,
    quote: !readOnly && !id.startsWith('progress:') && isQuotable(role, message.blocks),
    react: !readOnly && canReactToThreadMessage(message),
    speak: role === 'bot' && !onCall && blockText(message) !== '',
    select: selectableMobileMessageText(message).trim() !== '',
    copy: true,
    report: isFromOutside,
    block: isFromOutside,
    // A text that is still growing would be parsed again with every word.
    copyCode: !isLive && onlyCodeBlock(message) !== undefined,
  };
  const names = Object.keys(MENU_ENTRY_LABELS) as MenuEntryName[];
  return names.filter((name) => isOffered[name]);
}

/** Whether a double tap likes the message. It must not where a tap could answer a question. */
export const canDoubleTapReact = (
  canReact: boolean,
  blocks: ThreadMessage['blocks'],
  waitingForUser: boolean,
): boolean =>
  canReact &&
  !waitingForUser &&
  blocks.length > 0 &&
  blocks.every((block) => blockTraits(block).takesLikes);
