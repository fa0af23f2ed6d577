import { askAnswerFields } from '@wemblix/client/messages';
import { ASK_CHOICE_LIMIT, ASK_OTHER_MAX_LENGTH } from '@wemblix/schema/thread';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { NativeActionButton } from '../../ui/actionButton';
import type { MessageActionProps } from '../messageProps';
import { AnswerField } from './answerField';
import type { AskActionsProps } from './askActions';
import { useCardAction } from './cardAction';

interface Choice {
  id: string;
  label: string;
  /** Rendered next to the button. */
  beside?: ReactNode;
}

interface AskChoicesProps extends AskActionsProps {
  /** The choices to display; defaults to `actions`. */
  offered?: readonly Choice[];
}

/** Choices of which several can be selected, and a free text. */
export function AskChoices({
  actions,
  offered = actions,
  disabled,
  typed: [other, setOther],
  onAnswer,
  ...props
}: AskChoicesProps) {
  const { t } = useI18n();
  const { busy, run } = useCardAction(t('Could not submit answer'));
  const [choices, setChoices] = useState<readonly string[]>([]);
  const [isOther, setIsOther] = useState(other !== '');
  /** Unlike `other`, which is part of the answer, keeps the text while "Other" is deselected. */
  const [text, setText] = useState(other);

  const { accessibilityActions, onAccessibilityAction } = props;
  const menu = { accessibilityActions, onAccessibilityAction };
  const isOff = disabled || busy;
  const fields = askAnswerFields({ choices, other }, actions);
  const toggle = (id: string) =>
    setChoices(choices.includes(id) ? choices.filter((it) => it !== id) : [...choices, id]);
  const send = () => {
    if (!fields || isOff) return;
    const { answer, ...extra } = fields;
    run(() => (Object.keys(extra).length ? onAnswer(answer, extra) : onAnswer(answer)));
  };

  return (
    <View style={styles.answers}>
      {offered.map(({ id, label, beside }) => (
        <View key={id} style={styles.choice}>
          <Toggle
            {...menu}
            label={label}
            selected={choices.includes(id)}
            disabled={isOff || (choices.length >= ASK_CHOICE_LIMIT && !choices.includes(id))}
            onPress={() => toggle(id)}
          />
          {beside}
        </View>
      ))}
      <Toggle
        {...menu}
        label={t('Other')}
        selected={isOther}
        disabled={isOff}
        onPress={() => {
          setIsOther(!isOther);
          setOther(isOther ? '' : text);
        }}
      />
      {isOther && (
        <AnswerField
          label={t('Type your answer')}
          autoFocus={!text}
          maxLength={ASK_OTHER_MAX_LENGTH}
          returnKeyType="send"
          submitBehavior="submit"
          editable={!busy}
          value={text}
          onChangeText={(changed) => {
            setText(changed);
            setOther(changed);
          }}
          onSubmitEditing={send}
        />
      )}
      <NativeActionButton
        {...menu}
        label={t('Send answer')}
        fill={false}
        disabled={isOff || !fields}
        busy={busy}
        onPress={send}
      />
    </View>
  );
}

interface ToggleProps
  extends Pick<MessageActionProps, 'accessibilityActions' | 'onAccessibilityAction'> {
  label: string;
  selected: boolean;
  disabled?: boolean;
  onPress: () => void;
}

const Toggle = (props: ToggleProps) => (
  <NativeActionButton
    {...props}
    prominence="secondary"
    fill
    style={styles.toggle}
    icon={props.selected ? { android: 'checkmark' } : undefined}
  />
);

const styles = StyleSheet.create({
  answers: { gap: 8 },
  choice: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  toggle: { flexGrow: 1, flexShrink: 1 },
});
