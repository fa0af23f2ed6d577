/*
 * Builds the conversation rows that the sheets of sample messages draw. A sheet describes its rows
 * with the user and bot helpers, which fill in only what a row leaves out, and passes them to the
 * list component. That component supplies a default conversation, actions without effect and a
 * complete message for each row. The defaults are spread first, so whatever a sheet passes wins.
 */
import { chatUserBubbleColors } from '@wemblix/client/avatars';
import { THREAD_COLUMN_GUTTER } from '@wemblix/client/messages';
import { aMember, aMessage } from '@wemblix/client/testing';
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';

import type { MessageThread, ThreadRowActions } from '../../messages/messageProps';
import { MessageRow, type MessageRowProps } from '../../messages/messageRow';

export const mira = aMember({ color: '#A97EFE' });
export const otto = aMember({ id: 'bot-otto', name: 'Otto', color: '#00C972' });
export const ines = aMember({ id: 'bot-ines', name: 'Ines', color: '#FFFFFF' });

export type Row = Partial<Omit<MessageRowProps, 'message' | 'thread' | 'actions'>> & {
  message: Partial<ThreadMessage>;
};

/**
 * Also used inside longer block lists, where its single text block is spread among others.
 */
export const said = (text: string): MessageBlock[] => [{ kind: 'text', text }];
/**
 * The row's own message fields come last, so `blocks` given there replace the text. A row with an
 * image passes '' as text for this reason.
 */
export const byUser = (text: string, row: Partial<Row> = {}): Row => ({
  ...row,
  message: { blocks: said(text), ...row.message },
});
export const byBot = (blocks: MessageBlock[] | string, row: Partial<Row> = {}): Row => ({
  ...row,
  message: {
    role: 'bot',
    botId: mira.botId,
    blocks: typeof blocks === 'string' ? said(blocks) : blocks,
    ...row.message,
  },
});

/** Colors of the user's messages to Mira. */
export const ownBubble = chatUserBubbleColors(mira.color, mira.botId);

interface MessageRowsProps {
  rows: readonly Row[];
  /** In pixels, excluding the gutters. */
  width: number;
  /** Overrides of a conversation with Mira. */
  thread?: Partial<MessageThread>;
  actions?: Partial<ThreadRowActions>;
}

/** Message rows as in a conversation. */
export function MessageRows({ rows, width, thread, actions }: MessageRowsProps) {
  // The gutters are added back because `width` leaves them out.
  const withMira: MessageThread = {
    botId: mira.botId,
    botName: mira.name,
    bots: [mira, otto, ines].map(({ botId, ...bot }) => ({ id: botId, ...bot })),
    userBubble: ownBubble,
    columnWidth: width + 2 * THREAD_COLUMN_GUTTER,
  };
  // The row's index becomes `seq` unless its message sets one. An override that is present but
  // undefined still counts: a group passes `botId: undefined` to remove Mira's id.
  return rows.map(({ message, ...row }, index) => (
    <MessageRow
      // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes.
      key={index}
      {...row}
      thread={{ ...withMira, ...thread }}
      actions={{ ...noActions, ...actions }}
      message={aMessage({ seq: index, ...message })}
    />
  ));
}

export const later = () => new Promise<void>((resolve) => setTimeout(resolve, 1000));
export const nothing = () => {};

/**
 * Read only when rows render, so it may stand below the component, but it must stay below
 * `nothing` and `later`, which it reads while the module loads.
 */
const noActions: ThreadRowActions = {
  reply: nothing,
  quote: nothing,
  select: nothing,
  speak: nothing,
  react: async () => {
    await later();
    return false;
  },
  markUnread: nothing,
  answer: later,
  reload: async (message) => message,
  openBot: nothing,
  openComputer: nothing,
  previewFile: nothing,
  previewImage: nothing,
  openPeerChat: nothing,
  jump: nothing,
  dismissChoice: nothing,
  helperToggle: nothing,
  layout: nothing,
};
