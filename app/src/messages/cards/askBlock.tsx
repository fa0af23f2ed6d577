/*
 * Renders a question that the user answers by typing, with a separate card for the kinds that
 * belong to the vault. `AskBlock` creates the state of the request once and hands it down as
 * `asked`, so the cards below only read it and call its `send` or `dismiss`. `AnswerCard` draws
 * the title, the details and the error around `Answer`, which shows the result, a waiting note or
 * the input. What is typed goes through `typedAnswer`, whose result decides whether it can be
 * sent.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { isSecretAskBlock } from '@wemblix/client/approvals';
import {
  askDestination,
  askSendLabel,
  isReservedAsk,
  plainAskTitle,
  secretAskField,
  typedAnswer,
  typedAskResult,
  vaultAskKind,
} from '@wemblix/client/messages';
import { limitStackedMarks } from '@wemblix/client/text';
import { secretFieldTraits } from '@wemblix/client/vault';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import { useKeptAnswer } from '../../session/keptAnswer';
import { NativeActionButton } from '../../ui/actionButton';
import { AlertText } from '../../ui/alertText';
import { secretInput } from '../../ui/secretInput';
import type { CardProps } from '../messageProps';
import { AnswerField } from './answerField';
import { CardSurface } from './cardSurface';
import { type TypedAsk, useTypedAsk } from './typedAsk';
import { VaultAskCard } from './vaultAskCard';

/** A question that is answered with a text or a secret. */
export function AskBlock(props: CardProps<'ask'>) {
  // Called above the branch, so the request's state belongs to this component whichever card is
  // drawn.
  const asked = useTypedAsk(props);
  const kind = vaultAskKind(props.block);
  return kind ? (
    <VaultAskCard {...props} kind={kind} asked={asked} />
  ) : (
    <AnswerCard {...props} asked={asked} />
  );
}

type AnswerCardProps = CardProps<'ask'> & { asked: TypedAsk };

function AnswerCard({ asked, ...props }: AnswerCardProps) {
  const { block, thread, canDismiss = false, actionProps } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const isSecret = isSecretAskBlock(block);
  const isReserved = isReservedAsk(block, canDismiss);
  // False for a question without a secret, which renders nothing below.
  const destination = isSecret && askDestination(block, t);
  return (
    <CardSurface thread={thread} wide={isSecret}>
      <Text {...actionProps} numberOfLines={isSecret ? 2 : undefined} style={styles.title}>
        {plainAskTitle(block.text)}
      </Text>
      {destination && <Text style={styles.detail}>{destination}</Text>}
      {isSecret && block.replaces && !isReserved && !asked.done && (
        <Text style={styles.detail}>
          {t('Replaces the login saved for {site}', { site: block.replaces.origin })}
        </Text>
      )}
      {block.detail && (!isSecret || block.oneTimeCode) && (
        <Text style={styles.detail}>{limitStackedMarks(block.detail)}</Text>
      )}
      <Answer {...props} asked={asked} isReserved={isReserved} />
      {asked.error && <AlertText style={styles.error}>{asked.error}</AlertText>}
    </CardSurface>
  );
}

/** The given answer, or the field to enter one. */
function Answer(props: AnswerCardProps & { isReserved: boolean }) {
  const { block, asked, canAnswer, canDismiss, isReserved } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Both hooks run in each render, as hooks can't be called conditionally, and the block then
  // selects one of the pairs. Text typed for a secret input stays in component state and isn't
  // passed to the kept answers.
  const kept = useKeptAnswer('text', '');
  const secret = useState('');
  const [typed, setTyped] = block.input === 'secret' ? secret : kept;
  // Comes first, so that a finished question shows its result even when the user can no longer
  // answer.
  if (asked.done)
    return (
      <Text style={[styles.result, asked.dismissed && styles.dismissed]}>
        {typedAskResult(block, asked.outcome, t)}
      </Text>
    );
  // A reserved question gets no controls here while it can be answered. If it can't, it falls
  // through to the waiting note like the others.
  if (canAnswer && isReserved) return null;
  if (!canAnswer) return <Text style={styles.waiting}>{asked.waiting}</Text>;

  const isSecret = isSecretAskBlock(block);
  const answer = typedAnswer(block, typed);
  // Undefined means that the typed text is no valid answer yet. The strict comparison keeps
  // sending off for a `canAnswer` that is merely truthy, although the field is then shown.
  const canSend = answer !== undefined && canAnswer === true;
  const send = () => {
    // Needed besides the disabled button, because the keyboard's send key calls this function
    // directly.
    if (!canSend || asked.busy) return;
    // `answer` was derived during the render, so clearing the field doesn't change what is sent.
    // If the request fails, a secret has to be typed again, while other text stays in the field.
    if (isSecret) setTyped('');
    void asked.send({ answer });
  };
  const dismiss = () => {
    // Whatever was typed is dropped before the request, so it doesn't linger in the field if
    // dismissing fails.
    setTyped('');
    void asked.dismiss();
  };
  const buttonStyle = isSecret && styles.button;
  // In the field, the autofill traits are spread after `secretInput` and win where both set a
  // prop. The submit behavior sends without taking the focus, so the keyboard stays open.
  return (
    <>
      <AnswerField
        label={isSecret ? secretAskField(block, t) : t('Type your answer')}
        {...(isSecret
          ? { ...secretInput, ...fillTraits(block) }
          : { autoComplete: 'off', autoCapitalize: 'sentences' })}
        editable={!asked.busy}
        returnKeyType="send"
        submitBehavior="submit"
        value={typed}
        onChangeText={setTyped}
        onSubmitEditing={send}
        style={styles.field}
      />
      <View style={styles.buttons}>
        <NativeActionButton
          label={askSendLabel(block, t)}
          fill={isSecret}
          disabled={!canSend}
          busy={asked.busy}
          style={buttonStyle}
          onPress={send}
        />
        {isSecret && canDismiss && (
          <NativeActionButton
            label={t('Dismiss')}
            prominence="secondary"
            fill
            disabled={asked.busy}
            style={buttonStyle}
            onPress={dismiss}
          />
        )}
      </View>
    </>
  );
}

/** Enables autofill of passwords and one-time codes. */
function fillTraits({ purpose, credential }: CardProps<'ask'>['block']) {
  const traits = secretFieldTraits(purpose, credential);
  // Android has its own switch for autofill, which is derived here to agree with `autoComplete`:
  // `off` gives `no`, and anything else, including a missing value, gives `yes`.
  return { ...traits, importantForAutofill: traits.autoComplete === 'off' ? 'no' : 'yes' } as const;
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    title: { ...typeScale.cardTitle, color: tokens.foreground },
    detail: { ...typeScale.secondary, marginTop: 4, color: tokens.mutedForeground },
    field: { marginTop: 12 },
    buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 8 },
    button: { flexGrow: 1, minWidth: 100 },
    result: {
      ...typeScale.secondary,
      marginTop: 12,
      fontWeight: fontWeight.medium,
      color: tokens.success,
    },
    dismissed: { color: tokens.mutedForeground },
    waiting: { ...typeScale.caption, marginTop: 12, color: tokens.mutedForeground },
    error: { ...typeScale.caption, marginTop: 8, color: tokens.destructive },
  });
