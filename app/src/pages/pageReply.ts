import { currentSessionGeneration } from '../session/sessionToken';

/** Text that the user wrote on a page, for the conversation of the page. */
export interface PageReply {
  text: string;
  page: { id: string; title: string };
}

let offered: { threadKey: string; reply: PageReply; session: number } | undefined;

/** `threadKey` is the ID of the group or bot. */
export function offerPageReply(threadKey: string, reply: PageReply): void {
  offered = { threadKey, reply, session: currentSessionGeneration() };
}

/** Returns and removes the reply for a conversation, unless it is from an earlier session. */
export function takePageReply(threadKey: string): PageReply | undefined {
  if (offered?.threadKey !== threadKey) return undefined;
  const { reply, session } = offered;
  offered = undefined;
  return session === currentSessionGeneration() ? reply : undefined;
}
