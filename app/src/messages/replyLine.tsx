/*
 * Renders the single line above a message that names what it replies to. Early returns sort out
 * the cases in order: no reply, a reply with a page origin, an original that can't be reached, and
 * finally a line that can be tapped. The preview supplies the words and the attachment, which
 * become a label and a thumbnail.
 */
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
  /** Preview of the original message; null if it was deleted. */
  preview?: ThreadMessage['replyPreview'];
  /** Author of the original message. */
  author?: string;
  /** Used if the preview has no text. */
  fallbackText?: string;
  onJump(messageId: string): void;
}

/** Shows which message this one replies to. A tap scrolls there. */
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
  // The check is strict: null means deleted, while an undefined preview goes on and still gives a
  // line that jumps. Without a targetId there is nothing to jump to, even if a quote exists.
  if (!targetId || preview === null)
    return <View style={styles.line}>{text(t('Original message unavailable'))}</View>;

  const { attachment, role, text: written = '' } = preview ?? {};
  // Bot messages are markdown, whose marks would show literally in a plain Text.
  const original = role === 'bot' ? plainTextFromMarkdown(written) : written;
  // With an attachment and no written text, replyLabel gets '' instead of fallbackText, so the
  // fallback words don't stand in for a photo. Without an attachment it gets fallbackText.
  const label = replyLabel(quote, original || (attachment ? '' : fallbackText), attachment, {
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
