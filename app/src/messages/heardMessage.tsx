import { plainTextFromMarkdown } from '@wemblix/client/markdown';
import { singleParagraph } from '@wemblix/client/messages';
import { formatMessageTime } from '@wemblix/client/thread';
import { dateLocaleForUi, type Translate } from '@wemblix/i18n';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTimeZone } from '../platform/today';
import { botOf, type MessageProps, type MessageThread } from './messageProps';

// Accessibility of messages. A message of one paragraph is a single element with speaker, text and
// time. In a longer one, each paragraph is an element, preceded by the speaker with the actions.

export const speakerOf = (
  { role, botId }: ThreadMessage,
  thread: MessageThread,
  t: Translate,
): string => (role === 'user' ? t('You') : (botOf(thread, botId)?.name ?? thread.botName));

/** Label of a message with one paragraph; undefined for others, and without a screen reader. */
export function useWholeMessageLabel(
  message: ThreadMessage,
  thread: MessageThread,
): string | undefined {
  // The text depends on the time zone, which the compiler can't track.
  'use no memo';
  useTimeZone();
  const { t, locale } = useI18n();
  const text = thread.isHeard ? singleParagraph(message) : undefined;
  if (text === undefined) return undefined;
  return [
    speakerOf(message, thread, t),
    message.role === 'user' ? text : plainTextFromMarkdown(text),
    formatMessageTime(message.createdAt, dateLocaleForUi(locale)),
  ]
    .filter(Boolean)
    .join(', ');
}

/**
 * First element of a longer message. Android requires a size, and reads it first only if it is
 * above the others.
 */
export function SpeakerStop(props: Pick<MessageProps, 'actionProps'> & { speaker: string }) {
  const { accessibilityActions, onAccessibilityAction } = props.actionProps;
  return (
    <View
      accessible
      accessibilityLabel={props.speaker}
      accessibilityActions={accessibilityActions}
      onAccessibilityAction={onAccessibilityAction}
      style={{ alignSelf: 'stretch', height: 1 }}
    />
  );
}
