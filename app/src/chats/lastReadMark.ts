import type { Conversation } from '@wemblix/client/chats';
import { createObservableStore } from '@wemblix/client/state';

interface ReadMark extends Conversation {
  unread: boolean;
}

/** What the server has last heard from an open chat: the inbox beside it shows the same at once. */
export const lastReadMark = createObservableStore<ReadMark>({ unread: false });
