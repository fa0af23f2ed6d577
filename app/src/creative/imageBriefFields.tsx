/*
 * Shows the questions of a design brief as rows that open an action sheet, with text fields for
 * answers that need more detail. The brief is owned by the caller: each change produces a copy
 * with one property replaced and passes it to `onChange`, and the new value comes back through the
 * props. `QuestionRow` knows nothing about briefs; it only maps answer keys to labels, with the
 * empty string standing for an undecided question.
 */
import { type DesignBrief, designBriefCopy } from '@wemblix/schema/creative';
import type { BilingualText } from '@wemblix/schema/creative/apps';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { presentMessageActionSheet } from '../ui/actionSheet';
import { Touchable } from '../ui/touchable';
import { SheetField } from './sheetField';

interface ImageBriefFieldsProps {
  value: DesignBrief;
  onChange: (value: DesignBrief) => void;
  language: keyof BilingualText;
  /** Whether to show the question how a reference image is used. */
  referenceChoice: boolean;
}

/** Optional questions about the image to create. */
export function ImageBriefFields(props: ImageBriefFieldsProps) {
  const { value, onChange, language, referenceChoice } = props;
  const copy = designBriefCopy(language);
  // The key selects everything that belongs to a question: for `use`, the label is
  // `copy.useLabel`, the answers are `copy.use` and the current answer is `value.use`. This is
  // called as a plain function rather than used as a component, since a component type created
  // during rendering would be remounted each time.
  const question = <Key extends 'use' | 'text' | 'cast' | 'reference'>(key: Key) => (
    <QuestionRow
      question={copy[`${key}Label`]}
      undecided={copy.undecided}
      answers={copy[key]}
      answer={value[key]}
      onAnswer={(answer) => onChange({ ...value, [key]: answer })}
    />
  );
  // The headline and scene fields depend on the answer above them. Changing that answer hides the
  // field but leaves its text in the brief, so the text is back if the user returns to the earlier
  // answer. People and avatar share one scene text.
  return (
    <View style={{ gap: 8 }}>
      {question('use')}
      {question('text')}
      {value.text === 'literal' && (
        <SheetField
          label={copy.headlineLabel}
          value={value.headline}
          onChangeText={(headline) => onChange({ ...value, headline })}
        />
      )}
      {question('cast')}
      {(value.cast === 'people' || value.cast === 'avatar') && (
        <SheetField
          label={copy.sceneLabel}
          value={value.scene}
          onChangeText={(scene) => onChange({ ...value, scene })}
        />
      )}
      {referenceChoice && question('reference')}
    </View>
  );
}

interface QuestionRowProps {
  question: string;
  undecided: string;
  /** Label of each answer, in display order. */
  answers: Readonly<Record<string, string>>;
  /** Empty if undecided. */
  answer: string;
  onAnswer: (answer: string) => void;
}

function QuestionRow({ question, undecided, answers, answer, onAnswer }: QuestionRowProps) {
  const { t } = useI18n();
  const { appearance } = useTheme();
  const styles = useThemedStyles(createStyles);
  // The undecided choice comes first with an empty key, so the question can be reset. It also
  // shifts the indexes: the first real answer has index 1.
  const choices = [['', undecided] as const, ...Object.entries(answers)];
  // An answer without a label, including the empty one, is displayed as undecided.
  const chosen = answers[answer] ?? undecided;
  // `selected` is an index into `actions`, so both have to be built from `choices` in the same
  // order. An undecided question selects index 0, and an answer that isn't among the choices gives
  // -1.
  const openAnswers = () =>
    presentMessageActionSheet({
      title: question,
      colorScheme: appearance,
      cancel: t('Cancel'),
      more: t('More'),
      selected: choices.findIndex(([key]) => key === answer),
      actions: choices.map(([key, text]) => ({ text, onPress: () => onAnswer(key) })),
    });
  return (
    <Touchable
      role="button"
      accessibilityLabel={`${question} · ${chosen}`}
      onPress={openAnswers}
      style={styles.row}
    >
      <Text style={styles.question}>{question}</Text>
      <Text style={styles.answer}>{chosen}</Text>
    </Touchable>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    row: {
      paddingHorizontal: 12,
      paddingVertical: 8,
      borderRadius: 8,
      overflow: 'hidden',
      backgroundColor: native.fill,
    },
    question: { fontSize: 17, fontWeight: '500', color: native.label },
    answer: { fontSize: 15, color: native.secondaryLabel },
  });
