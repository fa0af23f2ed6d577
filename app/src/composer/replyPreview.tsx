/*
 * Renders what the composer shows about the message being replied to: a thumbnail with two lines
 * of text, and separately a button to dismiss the reply. Both parts are stateless and leave the
 * arrangement and the reply itself to the parent.
 */
import { typeScale } from '@wemblix/client/appearance';
import { type ReplyAttachment, replyLabel } from '@wemblix/client/messages';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { ReplyThumbnail, type ReplyThumbnailProps } from '../messages/replyThumbnail';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

/**
 * `threadTarget` is only handed on to the thumbnail, so its type is taken from there.
 */
interface ComposerReplyPreviewProps extends Pick<ReplyThumbnailProps, 'threadTarget'> {
  author: string;
  /** The quoted part of the message; empty for a reply to the whole message. */
  quote?: string | null;
  text: string;
  attachment?: ReplyAttachment;
}

export function ComposerReplyPreview(props: ComposerReplyPreviewProps) {
  const { author, quote, text, attachment, threadTarget } = props;
  const { t } = useI18n();
  const tokens = useMobileTokens();
  // `replyLabel` gets no translator, so the words it may need for an attachment are translated
  // here.
  const labels = { photo: t('Photo'), attachment: t('Attachment') };
  // A fragment, so the thumbnail and the texts become direct children of the parent's layout. In a
  // row, `flex: 1` gives the texts the remaining width, and long lines are cut off.
  return (
    <>
      <ReplyThumbnail attachment={attachment} threadTarget={threadTarget} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[typeScale.footnote, { color: tokens.mutedForeground }]}>
          {author}
        </Text>
        <Text numberOfLines={1} style={{ fontSize: 13, color: tokens.foreground }}>
          {replyLabel(quote, text, attachment, labels)}
        </Text>
      </View>
    </>
  );
}

export function ReplyDismissButton({ onPress }: { onPress: () => void }) {
  const { t } = useI18n();
  const { mutedForeground } = useMobileTokens();
  return (
    <Touchable
      role="button"
      accessibilityLabel={t('Cancel reply')}
      hitSlop={8}
      onPress={() => onPress()}
      style={styles.dismiss}
    >
      <NativeSymbol android="close-circle" size={20} color={mutedForeground} />
    </Touchable>
  );
}

/**
 * The radius of 10 is half the size of the dismiss symbol, which makes its pressable area round.
 */
const styles = StyleSheet.create({
  texts: { flex: 1 },
  dismiss: { borderRadius: 10, overflow: 'hidden' },
});
