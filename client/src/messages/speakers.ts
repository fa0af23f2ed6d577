import type { GroupMember } from '@wemblix/schema/bots';
import { botActivityColor } from '../avatars/personaColors';

/** The sender's name is shown where more than one bot speaks. */
export const shouldShowBotSenderName = ({
  isGroup,
  speakerBotIds,
}: {
  isGroup: boolean;
  speakerBotIds: readonly (string | null | undefined)[];
}): boolean => isGroup || new Set(speakerBotIds.filter(Boolean)).size > 1;

/** The colour of a bot's name above what it says: that of its avatar. */
export function speakerColorFor(
  bots: readonly { id: string; color: string }[],
  members: readonly Pick<GroupMember, 'botId' | 'color'>[] | undefined,
  botId: string | undefined,
): string | undefined {
  if (!botId) return undefined;
  const speaker =
    bots.find(({ id }) => id === botId) ?? members?.find((member) => member.botId === botId);
  return botActivityColor(botId, speaker?.color);
}
