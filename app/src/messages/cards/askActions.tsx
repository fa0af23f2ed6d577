/*
 * Picks the controls for a question with predefined answers and implements those that submit on a
 * single press. Approvals, single actions and proposed instructions get immediate buttons, while
 * other questions go to the voice list or the multiple choice. In `ApprovalActions`, a press
 * passes the guard for moved lists, then `run`, which tracks the pending request, and finally
 * reaches the caller's `onAnswer`. The draft of edited instructions stays local until it is
 * applied.
 */
import { type AskAnswerFields, askActionLabel } from '@wemblix/client/messages';
import { BOT_INSTRUCTIONS_MAX_LENGTH } from '@wemblix/schema/bots';
import type { AskBlock } from '@wemblix/schema/thread';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useKeptAnswer } from '../../session/keptAnswer';
import { NativeActionButton } from '../../ui/actionButton';
import { useMovedListGuard } from '../../ui/secondTap';
import type { MessageActionProps } from '../messageProps';
import { AnswerField } from './answerField';
import { AskChoices } from './askChoices';
import { useCardAction } from './cardAction';
import { VoiceChoices } from './voiceChoices';

type AskAction = NonNullable<AskBlock['actions']>[number];

interface ApprovalActionsProps
  extends Pick<MessageActionProps, 'accessibilityActions' | 'onAccessibilityAction'> {
  actions: readonly AskAction[];
  /** The bot asks for permission to act. */
  approval?: boolean;
  /** Site that the action affects. */
  site?: string;
  /** Instructions that the bot proposes for itself. The user can edit them before accepting. */
  instructions?: string;
  disabled?: boolean;
  /** Rejects with the error of the request. */
  onAnswer: (answer: string, extra?: Omit<AskAnswerFields, 'answer'>) => Promise<void>;
}

export interface AskActionsProps extends ApprovalActionsProps {
  /** Each button submits immediately. Otherwise, several can be selected. */
  singleAction?: boolean;
  /** The asking bot and its space. */
  botId?: string;
  spaceId?: string | null;
}

/** The answer buttons of a question. */
export function AskActions(props: AskActionsProps) {
  const { approval, singleAction, instructions } = props;
  // Compared with undefined, so that a proposal with empty instructions still counts as one.
  const isAnsweredAtOnce = approval || singleAction || instructions !== undefined;
  if (isAnsweredAtOnce) return <ApprovalActions {...props} />;
  // One action with a voice is enough to show the whole list as voices.
  const isAboutVoices = props.actions.some(({ voiceId }) => voiceId);
  return isAboutVoices ? <VoiceChoices {...props} /> : <AskChoices {...props} />;
}

/**
 * Id of a button that exists only in this card. It toggles the editor and isn't submitted as an
 * answer to a proposal.
 */
const EDIT = 'edit';

/** Buttons that submit immediately. */
export function ApprovalActions(props: ApprovalActionsProps) {
  const { actions, approval = false, site, instructions, disabled, onAnswer } = props;
  const { t } = useI18n();
  const { busy, running, run } = useCardAction(t('Could not submit answer'));
  const unlessMoved = useMovedListGuard();
  const [isEditing, setEditing] = useKeptAnswer('isEditing', false);
  // Starts with the proposed text. "Cancel" hides the editor without resetting the draft, so
  // "Edit" brings back what was typed.
  const [edited, setEdited] = useKeptAnswer('edited', instructions ?? '');
  const isProposal = instructions !== undefined;

  // `flatMap` lets one action yield two buttons: for a proposal, `allow` followed by one other
  // action becomes "Apply", "Edit" and "Dismiss".
  const buttons = actions.flatMap((action) => {
    if (!isProposal) return { id: action.id, label: askActionLabel(action, { approval, site }, t) };
    // Only the label is replaced. A press still submits the action's own id.
    if (action.id !== 'allow') return { id: action.id, label: t('Dismiss') };
    return [
      { id: action.id, label: t('Apply') },
      { id: EDIT, label: t(isEditing ? 'Cancel' : 'Edit') },
    ];
  });
  const press = (id: string) => {
    if (isProposal && id === EDIT) return setEditing(!isEditing);
    // An open editor decides, not a comparison of the texts: applying then sends the draft as
    // JSON, such as `{"instructions":"Be brief"}`, even if nothing was altered. With the editor
    // closed, the plain id `allow` is sent and the draft is ignored.
    const isChanged = isEditing && id === 'allow';
    const answer = isChanged ? JSON.stringify({ instructions: edited }) : id;
    // `run` gets the id of the button besides the request, since the answer may be JSON and
    // wouldn't match any button when the busy one is looked up.
    unlessMoved(() => run(() => onAnswer(answer), id));
  };

  return (
    <View style={styles.answers}>
      {isEditing && (
        <AnswerField
          label={t('Instructions')}
          multiline
          maxLength={BOT_INSTRUCTIONS_MAX_LENGTH}
          editable={!busy}
          value={edited}
          onChangeText={setEdited}
        />
      )}
      <View style={styles.row}>
        {buttons.map(({ id, label }) => (
          <NativeActionButton
            key={id}
            label={label}
            fill={false}
            prominence={id === 'allow' || id === 'always' ? 'primary' : 'secondary'}
            disabled={disabled || busy}
            // For proposed instructions, "allow" is busy whichever button was pressed.
            busy={running === id || (isProposal && id === 'allow' && busy)}
            style={styles.button}
            accessibilityActions={props.accessibilityActions}
            onAccessibilityAction={props.onAccessibilityAction}
            onPress={() => press(id)}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  answers: { gap: 8 },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  button: { maxWidth: '100%' },
});
