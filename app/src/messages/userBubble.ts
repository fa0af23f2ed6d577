import type { Tokens } from '@wemblix/client/appearance';

/** The colours of the user's own messages in a bot's conversation: they follow from the bot's. */
export interface UserBubble {
  background: string;
  foreground: string;
}

export const withUserBubble = (tokens: Tokens, userBubble: UserBubble | undefined): Tokens =>
  userBubble
    ? {
        ...tokens,
        chatUser: userBubble.background,
        chatUserForeground: userBubble.foreground,
      }
    : tokens;
