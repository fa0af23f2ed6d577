/*
 * Asks a question and sends the picked option, or the dismissal, to the server. Both go through
 * the same steps: the card action blocks further presses, the request is awaited, and a lost
 * response is settled by reloading the message. Only then is the answer stored locally, which
 * marks the option or hides the card until the block itself brings the answer. In a read-only
 * thread the card still shows the answer but takes none.
 */
import { typeScale } from '@wemblix/client/appearance';
import {
  choiceCardOptions,
  DISMISSED_CHOICE_ANSWER_ID,
  isEnglishFirstUseChoice,
  threadCardWidth,
} from '@wemblix/client/messages';
import { runtimeText } from '@wemblix/i18n';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { rpcIn } from '../../server/spaceCall';
import { GlassIconButton } from '../../ui/glass';
import { NativeSymbol } from '../../ui/symbol';
import { Touchable } from '../../ui/touchable';
import type { CardProps } from '../messageProps';
import { useThreadReadOnly } from '../threadReadOnly';
import { awaitChange, useCardAction } from './cardAction';

/** Onboarding question of a new bot with lettered answers. */
export function ChoiceCard(props: CardProps<'choice'>) {
  const { block, message, thread, actions, actionProps } = props;
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const readOnly = useThreadReadOnly();
  // Shared by the options and the dismiss button, so an answer and a dismissal can't run at the
  // same time.
  const { busy, run } = useCardAction(t('Could not complete action'));
  const [picked, setPicked] = useState<string>();
  // The block's answer takes precedence; the local one bridges the time until the block is
  // updated.
  const answerId = block.answerId ?? picked;
  // Has to come after all hooks, since React needs the same hooks on each render, including the
  // one after a dismissal.
  if (answerId === DISMISSED_CHOICE_ANSWER_ID) return null;

  const botId = message.botId ?? thread.botId ?? '';
  const rpc = rpcIn(thread.spaceId);
  // Succeeds when the request does, or when the reloaded message has this question with this very
  // answer. If the response to choosing "a" is lost but the reloaded block says "a", the pick
  // stands; if it says "b", the failure is shown and `picked` stays as it was. The question is
  // compared because a message can hold several choice blocks.
  const answer = async (request: Promise<unknown>, id: string) => {
    await awaitChange(
      props,
      request,
      (now) => now.question === block.question && now.answerId === id,
    );
    setPicked(id);
  };
  const choose = (optionId: string) =>
    run(() => answer(rpc('onboarding/choose', { botId, optionId }), optionId));
  // A dismissal is stored as an answer with a reserved id, so it uses the same recovery as an
  // option.
  const dismiss = () =>
    run(async () => {
      // Awaited first: if the request fails, `dismissChoice` isn't called and the card stays.
      await answer(rpc('onboarding/dismissFocus', { botId }), DISMISSED_CHOICE_ANSWER_ID);
      actions.dismissChoice(message.id, block.question);
    });
  // Only the built-in question is translated in the app.
  const localize = (text: string) => (isEnglishFirstUseChoice(block) ? t(runtimeText(text)) : text);
  // Each option is its own accessibility element, so it needs the message's actions as well as the
  // question.
  const menu = {
    accessibilityActions: actionProps.accessibilityActions,
    onAccessibilityAction: actionProps.onAccessibilityAction,
  };

  return (
    <View
      testID="choice-card"
      style={[styles.card, { width: threadCardWidth(thread.columnWidth) }]}
    >
      <View style={styles.header}>
        <View style={styles.texts}>
          <Text {...actionProps} role="heading" style={styles.question}>
            {localize(block.question)}
          </Text>
          {block.subtitle && <Text style={styles.subtitle}>{block.subtitle}</Text>}
        </View>
        {!readOnly && !answerId && (
          <GlassIconButton
            testID="choice-card-dismiss"
            android="close"
            accessibilityLabel={t('Dismiss')}
            size={30}
            iconSize={13}
            fallbackStyle={{ backgroundColor: native.fillPressed }}
            disabled={busy}
            onPress={dismiss}
          />
        )}
      </View>
      <View style={busy && styles.busy}>
        {choiceCardOptions({ ...block, answerId }).map(({ id, letter, label }) => {
          // Compares with the merged answer, so a local pick is marked at once. The chosen option
          // is disabled, while the others stay pressable for a change of mind unless the card is
          // busy or read-only.
          const isChosen = id === answerId;
          return (
            <Touchable
              key={id}
              {...menu}
              role="button"
              accessibilityLabel={localize(label)}
              aria-selected={isChosen}
              disabled={readOnly || busy || isChosen}
              onPress={() => choose(id)}
              onLongPress={actionProps.onLongPress}
              style={[styles.option, isChosen && styles.chosen]}
            >
              <View style={styles.badge}>
                <Text style={styles.letter}>{letter}</Text>
              </View>
              <Text style={[styles.label, isChosen && styles.chosenLabel]}>{localize(label)}</Text>
              {isChosen && (
                <NativeSymbol android="checkmark" size={16} color={native.secondaryLabel} />
              )}
            </Touchable>
          );
        })}
      </View>
    </View>
  );
}

/**
 * `overflow: 'hidden'` clips the square background of a chosen option to the card's round corners.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    card: { maxWidth: '100%', borderRadius: 18, overflow: 'hidden', backgroundColor: native.fill },
    header: { flexDirection: 'row', gap: 8, padding: 14 },
    texts: { flex: 1, gap: 2 },
    question: { ...typeScale.cardTitle, color: native.label },
    subtitle: { ...typeScale.secondary, color: native.secondaryLabel },
    busy: { opacity: 0.6 },
    option: {
      minHeight: 48,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 14,
      paddingVertical: 8,
    },
    chosen: { backgroundColor: native.fillPressed },
    badge: {
      width: 24,
      height: 24,
      borderRadius: 8,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: native.fillPressed,
    },
    letter: { ...typeScale.footnote, color: native.label },
    label: { ...typeScale.body, flex: 1, color: native.label },
    chosenLabel: { color: native.secondaryLabel },
  });
