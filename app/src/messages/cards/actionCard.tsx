/*
 * Shows a question as a card with answer buttons. ActionCard renders the title and detail, passing
 * both through a filter for misleading characters, and Answers adds the last part. There an
 * existing answer comes first, then the state of canAnswer, and finally the buttons, whose result
 * goes to actions.answer together with the message.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { isApprovalAskBlock } from '@wemblix/client/approvals';
import { answeredAskLabel, plainAskTitle } from '@wemblix/client/messages';
import { limitStackedMarks, revealOrderControls } from '@wemblix/client/text';
import type { AskBlock } from '@wemblix/schema/thread';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import type { CardProps } from '../messageProps';
import { AskActions } from './askActions';
import { CardSurface } from './cardSurface';

/** A question with answer buttons, which are replaced by the given answer. */
export function ActionCard(props: CardProps<'ask'>) {
  const { block, thread, actionProps } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Reveal direction marks in approvals: they could disguise the action.
  const shown = (text: string) =>
    limitStackedMarks(block.approvalEffectId ? revealOrderControls(text) : text);
  // This is filtered when rendered, like the detail: direction marks are revealed for approvals,
  // while stacked marks are limited for every question.
  const title = block.instructionUpdate ? t('Update instructions?') : plainAskTitle(block.text);
  // Whether there is a title depends on block.text, so an instruction update without text shows
  // none despite its fixed wording. In that case actionProps move to the detail, and its top
  // margin is dropped.
  return (
    <CardSurface thread={thread}>
      {block.text !== '' && (
        <Text {...actionProps} style={styles.title}>
          {shown(title)}
        </Text>
      )}
      {block.detail && (
        <Text
          {...(block.text === '' && actionProps)}
          style={[
            isCode(block) ? styles.code : styles.detail,
            block.detailFormat === 'text' && styles.plainDetail,
            block.text !== '' && styles.below,
          ]}
        >
          {shown(block.detail)}
        </Text>
      )}
      <Answers {...props} />
    </CardSurface>
  );
}

/**
 * A given format overrides the default: an approval with 'text' is no code, and a question with
 * 'code' is, even without an approval.
 */
const isCode = ({ detailFormat, approvalEffectId }: AskBlock): boolean =>
  detailFormat ? detailFormat === 'code' : approvalEffectId !== undefined;

/** The given answer, or the buttons. */
function Answers(props: CardProps<'ask'>) {
  const { block, message, thread, actions, canAnswer, actionProps } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Comes before the check of canAnswer, so a given answer stays visible once the question can't
  // be answered any more.
  if (block.status === 'answered')
    return (
      <Text style={[styles.answered, block.answer === 'deny' && styles.denied]}>
        {answeredAskLabel(block, isApprovalAskBlock(block), t)}
      </Text>
    );
  // False means that the question is closed. If canAnswer is undefined, a space is shown instead,
  // which holds a line of the same style without claiming anything yet.
  if (!canAnswer)
    return <Text style={styles.inactive}>{canAnswer === false ? t('No longer active') : ' '}</Text>;
  // canAnswer is truthy here, but may be 'unconfirmed': then the buttons are visible and disabled.
  // The bot of the message takes precedence over that of the thread. In onAnswer, the extra fields
  // are spread last, so one named answer would replace the chosen answer.
  return (
    <View style={styles.actions}>
      <AskActions
        accessibilityActions={actionProps.accessibilityActions}
        onAccessibilityAction={actionProps.onAccessibilityAction}
        actions={block.actions ?? []}
        approval={isApprovalAskBlock(block)}
        site={block.site}
        botId={message.botId ?? thread.botId}
        spaceId={thread.spaceId}
        singleAction={block.loginRecovery !== undefined}
        instructions={block.instructionUpdate?.after}
        disabled={canAnswer === 'unconfirmed'}
        onAnswer={(answer, extra) => actions.answer(message, { answer, ...extra })}
      />
    </View>
  );
}

/**
 * The detail has no margin of its own: below adds it when a title precedes, and plainDetail
 * changes just the colour, so both must come later in the style array.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    title: { ...typeScale.cardTitle, color: tokens.foreground },
    detail: { ...typeScale.secondary, color: tokens.mutedForeground },
    code: { ...typeScale.caption, fontFamily: 'monospace', color: tokens.mutedForeground },
    plainDetail: { color: tokens.foreground },
    below: { marginTop: 8 },
    actions: { marginTop: 12 },
    answered: {
      ...typeScale.secondary,
      marginTop: 12,
      fontWeight: fontWeight.medium,
      color: tokens.success,
    },
    denied: { color: tokens.mutedForeground },
    inactive: { ...typeScale.caption, marginTop: 12, color: tokens.mutedForeground },
  });
