/*
 * Shows a message that hasn't been sent yet, with its status and the actions that fit it. The
 * attempt's state and the state of the outbox are first reduced to a few flags, from which the
 * status text, the alert buttons, the colors and the accessibility props follow. A tap either
 * retries at once or opens the alert, while a long press opens the alert. The button chosen there
 * calls `onRetry`, `onDelete` or the model settings; the bubble itself doesn't change the attempt.
 */
import { typeScale } from '@wemblix/client/appearance';
import { isModelRequiredSendError } from '@wemblix/client/runs';
import type { MessageKey } from '@wemblix/i18n';
import { useEffect, useRef, useSyncExternalStore } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { hasFilesToUpload } from '../outbox/deliverSend';
import { openModelSettings, outbox } from '../outbox/outboxRunner';
import type { UnsentSend } from '../outbox/unsentSend';
import { type AlertButton, askInAlert } from '../platform/alerts';
import { announce } from '../platform/announce';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { type UserBubble, withUserBubble } from './userBubble';

interface FailedSendBubbleProps {
  attempt: UnsentSend;
  /**
   * Sends the message again, with images handled as in the given attempt. Returns a rejected
   * message to the composer.
   */
  onRetry: (attempt: UnsentSend) => void;
  onDelete: (attempt: UnsentSend) => void;
  /** Whether the account has no model; undefined if unknown. */
  needsModel?: boolean;
  userBubble?: UserBubble;
}

/** An unsent message with its status. */
export function FailedSendBubble(props: FailedSendBubbleProps) {
  const { attempt, onRetry, onDelete, needsModel, userBubble } = props;
  const { state, payload } = attempt;
  const { displayText, replyPreview, attachments } = payload;
  const { t } = useI18n();
  const tokens = withUserBubble(useMobileTokens(), userBubble);

  // Being held up is a state of the outbox, not of the attempt. Subscribing lets a queued message
  // switch between 'Sending…' and 'Not sent. Tap to retry' although its props stay the same.
  const isHeldUp = useSyncExternalStore(outbox.subscribeHeldUp, outbox.isHeldUp);
  // A queued message is sent right after the previous ones, unless the server is unreachable.
  const isSending = state === 'pending' || (state === 'queued' && !isHeldUp);
  // Uploading files can take minutes, so that the user may want to cancel.
  const canDelete = state !== 'pending' || hasFilesToUpload(attempt);
  // During a new attempt, ignore the error of the last one.
  const { error, errorTemplate, imageConfirmation }: Partial<UnsentSend> = isSending ? {} : attempt;
  const isRetryable = state === 'failed' || state === 'queued';
  // The template identifies the error in every language.
  const isAboutModel = isModelRequiredSendError(errorTemplate ?? error);
  // Unknown counts as lacking: with `needsModel` undefined, the error alone decides. Only false,
  // when the account has a model, brings back the retry.
  const lacksModel = isAboutModel && needsModel !== false;
  const status = sendStatus({ isSending, isRetryable, lacksModel, imageConfirmation });
  useAnnounceFailure(isSending ? undefined : t(status));

  const showActions = async ({ byTap }: { byTap: boolean }) => {
    // Only the label differs. Both call `onRetry`, which returns a refused message to the
    // composer.
    const again = isRetryable ? t('Try again') : t('Edit');
    const retry = { text: again, answer: () => onRetry(attempt) };
    const buttons: AlertButton<(() => void) | null>[] = [];
    if (lacksModel) buttons.push({ text: t('Add model'), answer: openModelSettings });
    if (imageConfirmation)
      buttons.push({
        text: t('Send as file'),
        // Passes a copy, so the attempt in the props keeps its own image handling if the user
        // cancels or retries differently.
        answer: () => onRetry({ ...attempt, imageHandling: 'file' }),
      });
    else if (!lacksModel && !isSending) buttons.push(retry);
    // After a tap, the retry takes the place of 'Delete', which stays reachable by a long press.
    // While sending, `imageConfirmation` was cleared above, so only 'Delete' and 'Cancel' remain.
    if (byTap && imageConfirmation) buttons.push(retry);
    else buttons.push({ text: t('Delete'), style: 'destructive', answer: () => onDelete(attempt) });
    buttons.push({ text: t('Cancel'), style: 'cancel', answer: null });

    // The filter below drops whichever of error and hint is missing, so the blank line between
    // them appears only if both exist.
    const hint = imageConfirmation && t("The bot can use the file but won't see the picture.");
    const chosen = await askInAlert({
      title: t(status),
      message: isAboutModel ? undefined : [error, hint].filter(Boolean).join('\n\n'),
      buttons: buttons as [(typeof buttons)[0]],
    });
    // Each answer is the function to run, so nothing is sent or deleted before a button is chosen.
    // 'Cancel' gives null, which is skipped.
    chosen?.();
  };
  // While sending, a tap gets here only if the message can be deleted, as the row is disabled
  // otherwise. It then opens the alert, since a retry could send the message twice.
  const tap = () => {
    if (imageConfirmation || isSending) void showActions({ byTap: true });
    else onRetry(attempt);
  };

  // File names are read out after the text: 'Hello' with film.mp4 gives 'Hello, film.mp4',
  // followed by the status. Without a text, the names stand alone.
  const said = [displayText, ...attachments.map(({ name }) => name)].filter(Boolean).join(', ');
  const ink = { color: tokens.chatUserForeground };
  const statusColor = isSending ? tokens.mutedForeground : tokens.destructive;
  return (
    <Touchable
      role="button"
      aria-label={[said, t(status)].filter(Boolean).join('. ')}
      accessibilityHint={canDelete ? t('Long press to delete') : undefined}
      disabled={!canDelete}
      onPress={tap}
      onLongPress={() => void showActions({ byTap: false })}
      ripple="transparent"
      style={styles.row}
    >
      <View style={[styles.bubble, { backgroundColor: tokens.chatUser }]}>
        {replyPreview && (
          <Text
            numberOfLines={3}
            style={[styles.reply, styles.small, ink, { borderColor: tokens.border }]}
          >
            {replyPreview}
          </Text>
        )}
        {displayText !== '' && <Text style={[typeScale.body, ink]}>{displayText}</Text>}
        {attachments.map(({ id, name, previewUri }) => (
          <View key={id} style={styles.attachment}>
            {previewUri && <Image source={{ uri: previewUri }} style={styles.preview} />}
            <Text style={[styles.small, ink]}>{name}</Text>
          </View>
        ))}
      </View>
      <View style={styles.status}>
        {!isSending && <NativeSymbol android="alert-circle" size={13} color={statusColor} />}
        <Text style={[styles.small, { color: statusColor }]}>{t(status)}</Text>
      </View>
    </Touchable>
  );
}

/** Announces each status once, not again for each automatic retry. */
function useAnnounceFailure(status: string | undefined) {
  // Keeps the last announced status across attempts. Sending passes undefined, which doesn't reset
  // it, so a second failure with the same status stays silent. After a different status, an
  // earlier one is announced again.
  const announced = useRef<string>(undefined);
  useEffect(() => {
    if (!status || status === announced.current) return;
    announced.current = status;
    announce(status);
  }, [status]);
}

interface SendFacts {
  isSending: boolean;
  isRetryable: boolean;
  lacksModel: boolean;
  imageConfirmation?: boolean;
}

/**
 * The order sets the precedence: sending hides an earlier failure, and an open decision about
 * images comes before a missing model. The result is a key that the caller still has to translate.
 */
function sendStatus({
  isSending,
  isRetryable,
  lacksModel,
  imageConfirmation,
}: SendFacts): MessageKey {
  if (isSending) return 'Sending…';
  if (imageConfirmation) return 'Not sent. Tap for options';
  if (lacksModel) return 'Not sent. No model';
  return isRetryable ? 'Not sent. Tap to retry' : 'Not sent';
}

/**
 * `Start` and `flex-end` follow the layout direction, so the bubble and its quote line are
 * mirrored in right-to-left languages.
 */
const styles = StyleSheet.create({
  row: { alignSelf: 'flex-end', alignItems: 'flex-end', maxWidth: '90%', marginTop: 12, gap: 4 },
  bubble: {
    maxWidth: '100%',
    paddingHorizontal: 14,
    paddingVertical: 12,
    gap: 8,
    borderRadius: 20,
    opacity: 0.8,
  },
  reply: { borderStartWidth: 2, paddingStart: 8 },
  small: { fontSize: 13 },
  attachment: { gap: 4 },
  preview: { width: 180, height: 120, borderRadius: 12 },
  status: { flexDirection: 'row', alignItems: 'center', gap: 4 },
});
