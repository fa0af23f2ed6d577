/*
 * Decides whether bot names appear above messages and in which color; outside groups, that takes
 * two different bots.
 */
import type { GroupMember } from '@wemblix/schema/bots';
import { botActivityColor } from '../avatars/personaColors';

export const shouldShowBotSenderName = ({
  isGroup,
  speakerBotIds,
}: {
  isGroup: boolean;
  speakerBotIds: readonly (string | null | undefined)[];
}): boolean => isGroup || new Set(speakerBotIds.filter(Boolean)).size > 1;

/** The color of the name above a message: that of the bot's avatar. */
export function speakerColorFor(
  bots: readonly { id: string; color: string }[],
  members: readonly Pick<GroupMember, 'botId' | 'color'>[] | undefined,
  botId: string | undefined,
): string | undefined {
  if (!botId) return undefined;
  // The bot list takes precedence over the group's members. An id in neither still gets its color
  // from `botActivityColor`, called without a known one.
  const speaker =
    bots.find(({ id }) => id === botId) ?? members?.find((member) => member.botId === botId);
  return botActivityColor(botId, speaker?.color);
}
