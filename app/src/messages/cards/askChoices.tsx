/*
 * Lets the user tick several choices, add a text of their own under "Other" and send it all at
 * once. Ticks and text are held as kept answers, and each render derives from them the fields to
 * send, which also decide whether the send button is enabled. The button and the keyboard's send
 * key share one `send`. The displayed list can differ from `actions`, but the fields are built
 * from `actions`.
 */
import { askAnswerFields } from '@wemblix/client/messages';
import { ASK_CHOICE_LIMIT, ASK_OTHER_MAX_LENGTH } from '@wemblix/schema/thread';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useKeptAnswer } from '../../session/keptAnswer';
import { NativeActionButton } from '../../ui/actionButton';
import type { MessageActionProps } from '../messageProps';
import { AnswerField } from './answerField';
import type { AskActionsProps } from './askActions';
import { useCardAction } from './cardAction';

interface Choice {
  /**
   * Identifies the choice in the kept ticks, so it has to be unique within the list.
   */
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
  onAnswer,
  ...props
}: AskChoicesProps) {
  const { t } = useI18n();
  const { busy, run } = useCardAction(t('Could not submit answer'));
  // Keeps ids that aren't offered at the moment. With `a` and `b` ticked but only `b` offered,
  // `choices` is just `b`, and `a` counts again once it is back in the list.
  const [ticked, setTicked] = useKeptAnswer<readonly string[]>('choices', []);
  // The bot may have changed its question, and the voices may still be loading.
  const choices = ticked.filter((choice) => offered.some(({ id }) => id === choice));
  const [isOther, setIsOther] = useKeptAnswer('isOther', false);
  /** Kept while "Other" is deselected. */
  const [text, setText] = useKeptAnswer('text', '');
  /** Otherwise, a return to the chat would open the keyboard. */
  const [isOtherPressed, setOtherPressed] = useState(false);

  const { accessibilityActions, onAccessibilityAction } = props;
  const menu = { accessibilityActions, onAccessibilityAction };
  const isOff = disabled || busy;
  // Text under "Other" counts only while that is selected. A falsy result means that there is
  // nothing to send.
  const fields = askAnswerFields({ choices, other: isOther ? text : '' }, actions);
  // Works on all kept ticks, not on the filtered `choices`, so a toggle doesn't lose those that
  // are currently hidden. A new tick goes to the end.
  const toggle = (id: string) =>
    setTicked(ticked.includes(id) ? ticked.filter((it) => it !== id) : [...ticked, id]);
  const send = () => {
    // The keyboard can submit even while the send button is disabled.
    if (!fields || isOff) return;
    const { answer, ...extra } = fields;
    // The second argument is left out when there are no extra fields: `{ answer: 'a' }` leads to
    // `onAnswer('a')`.
    run(() => (Object.keys(extra).length ? onAnswer(answer, extra) : onAnswer(answer)));
  };

  // At the limit, only unticked choices are disabled. Ticked ones stay enabled, or the user
  // couldn't swap one for another. "Other" isn't part of this count.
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
          // Set by a press only. When the card is mounted again with "Other" still selected, it is
          // false and the field doesn't take the focus.
          setOtherPressed(true);
        }}
      />
      {isOther && (
        <AnswerField
          label={t('Type your answer')}
          autoFocus={isOtherPressed && !text}
          maxLength={ASK_OTHER_MAX_LENGTH}
          returnKeyType="send"
          submitBehavior="submit"
          editable={!busy}
          value={text}
          onChangeText={setText}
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

/**
 * The fixed look follows the spread and so takes precedence over the passed props. Growing and
 * shrinking lets a choice share its row with what is rendered beside it.
 */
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
