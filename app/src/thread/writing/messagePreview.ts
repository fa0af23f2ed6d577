import { previewMessageText as previewText } from '@wemblix/client/messages';
import { t as translate } from '@wemblix/i18n';
import type { ThreadMessage } from '@wemblix/schema/thread';

/** A message in one line, for whoever answers it. Drawn texts hand in the `t` of their language. */
export const previewMessageText = (message: ThreadMessage, t = translate): string =>
  previewText(message, {
    photo: t('Photo'),
    attachment: t('Attachment'),
    message: t('Message'),
  });
