import type { ThreadMessage } from '@wemblix/schema/thread';

/** Live messages show the progress of a bot, until the server stores a durable message. */
export const isLiveMessage = ({ id }: Pick<ThreadMessage, 'id'>) =>
  id.startsWith('progress:') || id.startsWith('subagent:');
