/*
 * Shows a bot's question as a card of text, without buttons. AskCard picks the title and detail,
 * and Outcome adds the last part: the given answer, a note that the question is no longer active,
 * or a list of the possible answers. The helpers take the translate function as an argument
 * because they aren't hooks. An undoable change is treated apart, in both the title and the
 * outcome.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { isApprovalAskBlock, isSecretAskBlock } from '@wemblix/client/approvals';
import {
  answeredAskLabel,
  askActionLabel,
  isUndoableChange,
  plainAskTitle,
} from '@wemblix/client/messages';
import type { AskBlock } from '@wemblix/schema/thread';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import type { CardProps } from './messageProps';

/** A question of a bot: what it asks, what can be answered, and in the end what was. */
export function AskCard({ block, canAnswer, actionProps }: CardProps<'ask'>) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const title = titleOf(block, t);
  // The block's own detail wins; the description of an image request stands in if it is null or
  // undefined.
  const detail = block.detail ?? block.imageRequest?.description;
  // An explicit detailFormat decides; without one, the detail of an approval counts as code. So an
  // approval with the format 'text' isn't shown in monospace.
  const isCode = block.detailFormat
    ? block.detailFormat === 'code'
    : block.approvalEffectId !== undefined;
  // actionProps go on the title, or on the detail if the title is empty, so they aren't applied
  // twice.
  return (
    <View style={styles.card}>
      {title !== '' && (
        <Text {...actionProps} style={styles.title}>
          {title}
        </Text>
      )}
      {detail && (
        <Text
          {...(title === '' && actionProps)}
          style={[
            isCode ? styles.code : styles.detail,
            block.detailFormat === 'text' && styles.plainDetail,
          ]}
        >
          {detail}
        </Text>
      )}
      <Outcome block={block} canAnswer={canAnswer} />
    </View>
  );
}

type Translate = ReturnType<typeof useI18n>['t'];

function titleOf(block: AskBlock, t: Translate): string {
  // Checked first, since such a change has already been made: an instruction update reads
  // 'Instructions updated' here, but 'Update instructions?' while it is still a question.
  if (isUndoableChange(block))
    return t(block.instructionUpdate ? 'Instructions updated' : 'Settings updated');
  return block.instructionUpdate ? t('Update instructions?') : plainAskTitle(block.text);
}

/** What came of the question, else the answers that it offers. */
function Outcome({ block, canAnswer }: Pick<CardProps<'ask'>, 'block' | 'canAnswer'>): ReactNode {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const approval = isApprovalAskBlock(block);
  // The title already says that the change was made. This comes before the check for an answer, so
  // an answered block of this kind gets no answer label either.
  if (isUndoableChange(block)) return null;
  if (block.status === 'answered')
    return (
      <Text style={[styles.answered, block.answer === 'deny' && styles.denied]}>
        {answerLabel(block, t)}
      </Text>
    );
  if (!block.actions?.length) return null;
  // Reached only for unanswered questions that have actions: an answer stays visible even when
  // canAnswer is false.
  if (!canAnswer) return <Text style={styles.inactive}>{t('No longer active')}</Text>;
  return block.actions.map((action) => (
    <Text key={action.id} style={styles.option}>
      {`• ${askActionLabel(action, { approval, site: block.site }, t)}`}
    </Text>
  ));
}

function answerLabel(block: AskBlock, t: Translate): string {
  // Any answer other than 'deny' reads 'Allowed once'. This case returns before the check for
  // secrets.
  if (block.instructionUpdate) return t(block.answer === 'deny' ? 'Dismissed' : 'Allowed once');
  // What was typed as a secret is never shown again.
  if (isSecretAskBlock(block)) return t('Answered');
  return answeredAskLabel(block, isApprovalAskBlock(block), t);
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    card: {
      width: '100%',
      maxWidth: 576,
      paddingHorizontal: 16,
      paddingVertical: 14,
      gap: 8,
      borderRadius: 18,
      backgroundColor: tokens.card,
    },
    title: { ...typeScale.cardTitle, color: tokens.foreground },
    detail: { ...typeScale.secondary, color: tokens.mutedForeground },
    plainDetail: { color: tokens.foreground },
    code: { ...typeScale.caption, fontFamily: 'monospace', color: tokens.mutedForeground },
    option: { ...typeScale.secondary, color: tokens.foreground },
    answered: {
      ...typeScale.secondary,
      marginTop: 4,
      fontWeight: fontWeight.medium,
      color: tokens.success,
    },
    denied: { color: tokens.mutedForeground },
    inactive: { ...typeScale.caption, marginTop: 4, color: tokens.mutedForeground },
  });
