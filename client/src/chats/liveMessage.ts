import type { ThreadMessage } from '@wemblix/schema/thread';

/** Live messages show what a bot does before the server keeps it as a durable message. */
export const isLiveMessage = ({ id }: Pick<ThreadMessage, 'id'>) =>
  id.startsWith('progress:') || id.startsWith('subagent:');
