import { plainTextFromMarkdown } from '@wemblix/client/markdown';
import { singleParagraph } from '@wemblix/client/messages';
import { formatMessageTime } from '@wemblix/client/thread';
import { dateLocaleForUi, type t as translate, type UiLocale } from '@wemblix/i18n';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { View } from 'react-native';

import { botOf, type MessageProps, type MessageThread } from './messageProps';

// What a screen reader says of a message: who speaks, what, and when. One paragraph is said in one go.
// Whoever hears a longer message goes through it paragraph by paragraph, and finds what can be done
// with it at the name with which it begins.

type Translate = typeof translate;

export const speakerOf = (
  { role, botId }: ThreadMessage,
  thread: MessageThread,
  t: Translate,
): string => (role === 'user' ? t('You') : (botOf(thread, botId)?.name ?? thread.botName));

/** All of a short message; undefined for a longer one. */
export function wholeMessageLabel(
  message: ThreadMessage,
  thread: MessageThread,
  { t, locale }: { t: Translate; locale: UiLocale },
): string | undefined {
  const text = singleParagraph(message);
  if (text === undefined) return undefined;
  return [
    speakerOf(message, thread, t),
    message.role === 'user' ? text : plainTextFromMarkdown(text),
    formatMessageTime(message.createdAt, dateLocaleForUi(locale)),
  ]
    .filter(Boolean)
    .join(', ');
}

/** The first stop of a longer message. Android needs it to have a size, and to stand above the rest. */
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
