import type { Tokens } from '@wemblix/client/appearance';

/** Colors of the user's messages in a bot's conversation, derived from the bot's color. */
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
