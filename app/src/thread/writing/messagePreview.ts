import { previewMessageText as previewText } from '@wemblix/client/messages';
import { t as translate } from '@wemblix/i18n';
import type { ThreadMessage } from '@wemblix/schema/thread';

/**
 * Returns the message as a single line. Components pass the `t` of `useI18n`, so that they rerender
 * when the language changes.
 */
export const previewMessageText = (message: ThreadMessage, t = translate): string =>
  previewText(message, {
    photo: t('Photo'),
    attachment: t('Attachment'),
    message: t('Message'),
  });
