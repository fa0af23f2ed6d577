import { typeScale } from '@wemblix/client/appearance';
import { plainTextFromMarkdown } from '@wemblix/client/markdown';
import { isPageOriginReply, replyLabel } from '@wemblix/client/messages';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { ReplyThumbnail, type ReplyThumbnailProps } from './replyThumbnail';

interface ReplyLineProps extends Pick<ReplyThumbnailProps, 'threadTarget'> {
  targetId?: string;
  quote?: string;
  /** What the answered message looked like; null once it is gone. */
  preview?: ThreadMessage['replyPreview'];
  /** Who wrote it. */
  author?: string;
  /** Its text where the preview has none. */
  fallbackText?: string;
  onJump(messageId: string): void;
}

/** Tells above a message what it answers. A tap leads there. */
export function ReplyLine(props: ReplyLineProps) {
  const { targetId, quote, preview, author, fallbackText, onJump } = props;
  const { t } = useI18n();
  const { mutedForeground } = useMobileTokens();
  if (!targetId && !quote) return null;
  if (isPageOriginReply({ replyQuote: quote, replyPreview: preview })) return null;

  const text = (words: string) => (
    <Text
      numberOfLines={1}
      selectable={false}
      style={[typeScale.footnote, styles.text, { color: mutedForeground }]}
    >
      {words}
    </Text>
  );
  if (!targetId || preview === null)
    return <View style={styles.line}>{text(t('Original message unavailable'))}</View>;

  const { attachment, role, text: written = '' } = preview ?? {};
  const said = role === 'bot' ? plainTextFromMarkdown(written) : written;
  const label = replyLabel(quote, said || (attachment ? '' : fallbackText), attachment, {
    photo: t('Photo'),
    attachment: t('Attachment'),
  });
  return (
    <Touchable role="button" hitSlop={8} onPress={() => onJump(targetId)} style={styles.line}>
      <NativeSymbol android="arrow-undo" size={12} color={mutedForeground} />
      <ReplyThumbnail attachment={attachment} threadTarget={props.threadTarget} />
      {text(author ? `${author}: ${label}` : label)}
    </Touchable>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 4, marginBottom: 6, maxWidth: '100%' },
  text: { flexShrink: 1 },
});
