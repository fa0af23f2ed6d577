import { captureUser } from '../session/requestScope';

/** Text that the user wrote on a page, for the conversation of the page. */
export interface PageReply {
  text: string;
  page: { id: string; title: string };
}

let offered: { threadKey: string; reply: PageReply; isSameUser: () => boolean } | undefined;

/** `threadKey` is the ID of the group or bot. */
export function offerPageReply(threadKey: string, reply: PageReply): void {
  offered = { threadKey, reply, isSameUser: captureUser() };
}

/** Returns and removes the reply for a conversation, unless it is from another user. */
export function takePageReply(threadKey: string): PageReply | undefined {
  if (offered?.threadKey !== threadKey) return undefined;
  const { reply, isSameUser } = offered;
  offered = undefined;
  return isSameUser() ? reply : undefined;
}
