/*
 * Lays out everything that floats over the bottom of the thread: a notice, then the reply preview,
 * rejected-file notice, attachment chips, activity strip, composer and release label. Two layout
 * callbacks store the measured heights of the notice and of the composer block in state, and an
 * effect reports their sum plus the resting padding to the parent. The padding that follows the
 * keyboard is animated outside that sum, so opening the keyboard doesn't change the reported
 * height. Reply and attachment state belongs to the parent; the dock passes user actions back
 * through callbacks.
 */
import type { PendingAttachment } from '@wemblix/client/attachments';
import { previewMessageText, replyAttachment } from '@wemblix/client/messages';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { type ReactNode, useEffect, useState } from 'react';
import { Image, ScrollView, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller';
import { interpolate, useAnimatedStyle } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../../appearance/language';
import { type Theme, useMobileTokens, useThemedStyles } from '../../appearance/theme';
import { ComposerReplyPreview, ReplyDismissButton } from '../../composer/replyPreview';
import { WEMBLET_RELEASE_LABEL } from '../../platform/appVersion';
import { AlertText } from '../../ui/alertText';
import { Animated } from '../../ui/libraries';
import { NativeSymbol } from '../../ui/symbol';
import { Touchable } from '../../ui/touchable';

export interface ThreadComposerDockProps {
  /** Hides everything but the notice. */
  hidden?: boolean;
  /** Aligns the dock with the messages. */
  columnPadding?: ViewStyle;
  /**
   * Stays visible while the dock is hidden, and its height is still reported then.
   */
  notice?: ReactNode;
  /** Called with the height of the dock, which doesn't depend on the keyboard. */
  onHeight: (height: number) => void;
  /** The conversation, for loading image previews. */
  target?: { botId?: string; groupId?: string };
  /** The message to reply to. */
  replyTarget?: ThreadMessage | null;
  /**
   * Has an effect only together with replyTarget, as does the quote.
   */
  replyAuthor: string;
  replyQuote?: string | null;
  onDismissReply: () => void;
  /** Explains why files were rejected. */
  attachmentNotice?: string | null;
  /**
   * The ids serve as React keys and as the argument of onRemoveAttachment, so they must be unique
   * within the list.
   */
  attachments: readonly PendingAttachment[];
  onRemoveAttachment: (id: string) => void;
  activityStrip?: ReactNode;
  /** The composer, or its replacement. */
  children: ReactNode;
}

/** Space between the composer and the keyboard. */
const PADDING_ABOVE_KEYBOARD = 12;

/**
 * Keeps 12 above the bottom inset, but at least 24 in total: an inset of 34 gives 46, an inset of
 * 0 gives 24.
 */
const composerRestingPadding = (bottomInset: number): number => Math.max(bottomInset + 12, 24);

/** Overlaps the end of the message list, and stays above the keyboard. */
export function ThreadComposerDock(props: ThreadComposerDockProps) {
  const { hidden = false, notice, onHeight, attachmentNotice, attachments } = props;
  const styles = useThemedStyles(createStyles);
  const [noticeHeight, setNoticeHeight] = useState(0);
  const [composerHeight, setComposerHeight] = useState(0);
  const restingPadding = composerRestingPadding(useSafeAreaInsets().bottom);
  const { progress: keyboardProgress } = useReanimatedKeyboardAnimation();
  // Follows the keyboard's progress from 0 (closed) to 1 (open). With a resting padding of 46, the
  // padding is 29 halfway and 12 when fully open. It runs as an animated style, so the frames need
  // no React render.
  const padding = useAnimatedStyle(() => ({
    paddingBottom: interpolate(
      keyboardProgress.get(),
      [0, 1],
      [restingPadding, PADDING_ABOVE_KEYBOARD],
    ),
  }));

  // Uses the resting padding rather than the animated one, which keeps the value steady while the
  // keyboard moves. With a notice of 30, a composer of 100 and a padding of 24, it is 154, or 30
  // when hidden.
  const height = noticeHeight + (hidden ? 0 : composerHeight + restingPadding);
  // Before the first layout event composerHeight is 0, and reporting then would give the parent a
  // height without the composer. A hidden dock has no composer to wait for.
  const isMeasured = hidden || composerHeight > 0;
  // Runs again if onHeight changes identity, so a parent that passes a new function on each render
  // gets repeated calls with the same height.
  useEffect(() => {
    if (isMeasured) onHeight(height);
  }, [isMeasured, height, onHeight]);

  // The padding sits on the outer animated view and the measurement on the view inside it, so the
  // measured height excludes the padding. Taps on chips work while the keyboard is open, because
  // the scroll view lets them through instead of closing the keyboard first.
  return (
    <View style={[styles.dock, props.columnPadding]}>
      <View
        style={styles.area}
        onLayout={({ nativeEvent }) => setNoticeHeight(nativeEvent.layout.height)}
      >
        {notice}
      </View>
      {!hidden && (
        <Animated.View style={[styles.area, styles.shrinking, padding]}>
          <View
            style={[styles.area, styles.shrinking]}
            onLayout={({ nativeEvent }) => setComposerHeight(nativeEvent.layout.height)}
          >
            <ReplyPill {...props} />
            {attachmentNotice && (
              <AlertText style={styles.attachmentNotice}>{attachmentNotice}</AlertText>
            )}
            {attachments.length > 0 && (
              <ScrollView
                keyboardShouldPersistTaps="always"
                style={styles.attachments}
                contentContainerStyle={styles.chips}
              >
                {attachments.map((attachment) => (
                  <AttachmentChip
                    key={attachment.id}
                    attachment={attachment}
                    onRemove={() => props.onRemoveAttachment(attachment.id)}
                  />
                ))}
              </ScrollView>
            )}
            {props.activityStrip}
            {props.children}
            <Text aria-hidden testID="app-version-label" style={styles.release}>
              {WEMBLET_RELEASE_LABEL}
            </Text>
          </View>
        </Animated.View>
      )}
    </View>
  );
}

/**
 * Renders nothing without a reply target. The hooks come before that return because their order
 * must be the same on each render.
 */
function ReplyPill(props: ThreadComposerDockProps) {
  const { replyTarget, replyAuthor, replyQuote, onDismissReply } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  if (!replyTarget) return null;
  const labels = { photo: t('Photo'), attachment: t('Attachment'), message: t('Message') };
  return (
    <View style={styles.reply}>
      <ComposerReplyPreview
        author={replyAuthor}
        quote={replyQuote}
        text={previewMessageText(replyTarget, labels)}
        attachment={replyAttachment(replyTarget.blocks)}
        threadTarget={props.target}
      />
      <ReplyDismissButton onPress={onDismissReply} />
    </View>
  );
}

interface AttachmentChipProps {
  attachment: PendingAttachment;
  onRemove: () => void;
}

/**
 * Shows a thumbnail if the attachment has a preview that loads, otherwise a paperclip. The failure
 * is remembered per chip, and the chip is keyed by attachment id, so removing a neighbour doesn't
 * reset it.
 */
function AttachmentChip({ attachment, onRemove }: AttachmentChipProps) {
  const { name, previewUri } = attachment;
  const { t } = useI18n();
  const { mutedForeground } = useMobileTokens();
  const styles = useThemedStyles(createStyles);
  /** The system may have deleted the file meanwhile. The content of the attachment is in memory. */
  const [isPreviewGone, setPreviewGone] = useState(false);
  // The close icon is small, so hitSlop widens its touch target to 15 + 14 + 15 = 44 in each
  // direction.
  return (
    <View style={styles.chip}>
      {previewUri && !isPreviewGone ? (
        <Image
          source={{ uri: previewUri }}
          onError={() => setPreviewGone(true)}
          style={styles.picture}
        />
      ) : (
        <NativeSymbol android="attach" size={16} color={mutedForeground} />
      )}
      <Text numberOfLines={1} style={styles.chipName}>
        {name}
      </Text>
      <Touchable
        role="button"
        accessibilityLabel={t('Remove {name}', { name })}
        hitSlop={15}
        onPress={onRemove}
      >
        <NativeSymbol android="close" size={14} color={mutedForeground} />
      </Touchable>
    </View>
  );
}

/**
 * The dock covers the end of the message list, so its containers use box-none: touches beside
 * their children reach the messages below. The maximum height of 100% together with the shrinking
 * areas keeps a tall composer within the screen.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    dock: {
      position: 'absolute',
      left: 0,
      right: 0,
      bottom: 0,
      maxHeight: '100%',
      pointerEvents: 'box-none',
    },
    area: { pointerEvents: 'box-none' },
    shrinking: { flexShrink: 1 },
    reply: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      marginTop: 12,
      paddingHorizontal: 12,
      paddingVertical: 10,
      borderRadius: 14,
      borderWidth: 1,
      borderColor: tokens.glassStroke,
      backgroundColor: tokens.glassFill,
    },
    attachmentNotice: { marginTop: 12, fontSize: 13, color: tokens.warning },
    /** If the keyboard leaves little space, the attachments shrink before the text field. */
    attachments: { flexGrow: 0, flexShrink: 1000, marginTop: 8, marginBottom: -4 },
    /** The padding leaves space for the touch targets, which are taller than the chips. */
    chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, paddingVertical: 4 },
    chip: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      paddingHorizontal: 12,
      paddingVertical: 8,
      borderRadius: 999,
      borderWidth: 1,
      borderColor: tokens.border,
      backgroundColor: tokens.card,
    },
    picture: { width: 28, height: 28, borderRadius: 6 },
    chipName: { maxWidth: 140, color: tokens.foreground },
    release: {
      alignSelf: 'flex-end',
      marginTop: 4,
      marginEnd: 12,
      fontSize: 10,
      lineHeight: 12,
      letterSpacing: 0.4,
      color: tokens.mutedForeground,
      opacity: 0.6,
      pointerEvents: 'none',
    },
  });
