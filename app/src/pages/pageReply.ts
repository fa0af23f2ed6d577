import { currentSessionGeneration } from '../session/sessionToken';

/** Words that the user wrote on a page, on their way to the conversation that the page belongs to. */
export interface PageReply {
  text: string;
  page: { id: string; title: string };
}

let offered: { threadKey: string; reply: PageReply; session: number } | undefined;

/** The conversation goes by the id of its group, else of its bot. */
export function offerPageReply(threadKey: string, reply: PageReply): void {
  offered = { threadKey, reply, session: currentSessionGeneration() };
}

/** Hands the reply to its conversation, once, and to nobody who has signed in since. */
export function takePageReply(threadKey: string): PageReply | undefined {
  if (offered?.threadKey !== threadKey) return undefined;
  const { reply, session } = offered;
  offered = undefined;
  return session === currentSessionGeneration() ? reply : undefined;
}
