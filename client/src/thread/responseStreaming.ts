import type { ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';
import { isProseBlock } from '../markdown/proseBlocks';
import { editUnsettled, withEdits } from './messageList';

/** Whether a reply is shown while it is being written, or only when it is complete. */
export type ResponseStreamingPreference = 'on' | 'off';
export const RESPONSE_STREAMING_STORAGE_KEY = 'wemblet.responseStreaming';

export const normalizeResponseStreamingPreference = (
  stored?: string | null,
): ResponseStreamingPreference => (stored?.trim().toLowerCase() === 'on' ? 'on' : 'off');

export const responseStreamingEnabled = (preference?: ResponseStreamingPreference | null) =>
  preference === 'on';

/** Removes the text of live messages, but not the activity of the bot. */
export function stripLiveStreamingProgress(messages: ThreadMessage[]): ThreadMessage[] {
  const edits = editUnsettled(messages, (message) => {
    if (!message.id.startsWith('progress:') || !message.blocks.some(isProseBlock)) return message;
    const blocks = message.blocks.filter((block) => !isProseBlock(block));
    return blocks.length ? { ...message, blocks } : undefined;
  });
  return withEdits(messages, edits);
}

export function withLiveStreamingProgress<Snapshot extends ThreadSnapshot | null | undefined>(
  snapshot: Snapshot,
  streaming: boolean,
): Snapshot {
  if (!snapshot || streaming) return snapshot;
  const messages = stripLiveStreamingProgress(snapshot.messages);
  return messages === snapshot.messages ? snapshot : { ...snapshot, messages };
}
