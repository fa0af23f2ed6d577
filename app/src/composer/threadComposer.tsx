import { typeScale } from '@wemblix/client/appearance';
import {
  type ComposerMention,
  type ComposerText,
  composerMentionsForPrompt,
  composerText,
  emptiedComposerText,
  filterComposerMentionTargets,
  type PromptMention,
  type SlashAction,
  serializeComposerPrompt,
  slashQueryOf,
  withFieldSelection,
  withFieldText,
  withInsertedText,
  withPickedMention,
  withReply,
  withShownText,
} from '@wemblix/client/composer';
import { createObservableStore, isSameValue } from '@wemblix/client/state';
import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';
import {
  memo,
  type Ref,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { StyleSheet, Text, type TextInput, View } from 'react-native';

import { useLowWindow } from '../appearance/lowWindow';
import { useTheme } from '../appearance/theme';
import { isForegroundState, subscribeAppState } from '../platform/appForeground';
import { hasTouchKeyboard } from '../platform/touchKeyboard';
import { useWasEmpty } from '../ui/emptyField';
import { useLatestActions } from '../ui/latestActions';
import type { MenuAction } from '../ui/menu';
import { openKeyboard, openKeyboardSoon } from '../ui/openKeyboard';
import { useSecondTapGuard } from '../ui/secondTap';
import { noteTyping } from '../ui/typing';
import { useCallAudioBusy } from '../voice/callAudioHold';
import { AttachButton, DictateButton, SendOrCall, SkillChip, StopButton } from './composerButtons';
import { type ComposerDraftScope, readComposerDraft, writeComposerDraft } from './composerDrafts';
import { ComposerFrame, useLineHeight } from './composerFrame';
import { createDictation } from './dictation';
import { DictationStatus } from './dictationStatus';
import { useKeptDraft } from './keptDraft';
import { MentionField, type MentionFieldProps } from './mentionField';
import { MentionPicker, SlashPicker } from './pickerList';

/** Content of the composer to send. Snapshots are compared as JSON. */
export interface ComposerSnapshot {
  promptText: string;
  mentions: PromptMention[];
  skill: AgentSkillCatalogEntry | null;
  replyTargetId: string | null;
  replyQuote: string | null;
  attachmentIds: readonly string[];
}

export interface ComposerHandle {
  snapshot(): ComposerSnapshot;
  reset(): void;
  /**
   * Appends text on a new line and saves the draft at once, since it may not be stored anywhere
   * else.
   */
  insert(text: string, mentions?: readonly PromptMention[]): void;
  /** Inserts the beginning of a reply and moves the cursor after it. */
  addReply(text: string): void;
  /** Focuses the input after the open menu or sheet has closed. */
  focus(): void;
}

interface ComposerState {
  /** Null while the user is unknown; the draft isn't saved then. */
  draftScope: ComposerDraftScope | null;
  /** All possible mentions in display order. */
  composerMentionTargets: readonly ComposerMention[];
  agentSkills: readonly AgentSkillCatalogEntry[];
  /** Placeholder and accessibility label of the input. */
  composerPrompt: string;
  replyTargetId?: string | null;
  replyQuote?: string | null;
  attachmentIds: readonly string[];
  /** The bot of the conversation; undefined in groups. */
  botId?: string;
  /** False while another screen covers the conversation, which disables dictation. */
  inFront?: boolean;
  onCall?: boolean;
  isCalling?: boolean;
  /** True while a bot is working or waits for the user, which shows the "Stop" button. */
  working: boolean;
  /** True while the bot is being stopped, which disables sending. */
  sending: boolean;
  /** True while files are being read that belong to the message: it can't be sent yet. */
  readingFiles?: boolean;
  attachActions: readonly MenuAction[];
}

export interface ThreadComposerProps extends ComposerState {
  ref?: Ref<ComposerHandle>;
  /** Called when the user starts typing a mention. */
  onMentionRequested?: () => void;
  attachFrom: (actionId: string) => void;
  send: () => void;
  stop: () => void;
  /** Without it, the call button is hidden. */
  startVoiceCall?: () => void;
  onSlashAction: (id: SlashAction['id']) => void;
  onEmptied?: () => void;
}

const nothing = () => {};

/**
 * Input for a message; use the conversation's id as `key`. `send` reads the content through the
 * handle. The parent rerenders constantly while a reply is streaming, so the composer is memoized
 * to keep typing responsive.
 */
export function ThreadComposer(props: ThreadComposerProps) {
  const { ref, onMentionRequested, attachFrom, send, stop, startVoiceCall, ...rest } = props;
  const { onSlashAction, onEmptied, ...state } = rest;
  const actions = useLatestActions({
    onMentionRequested: onMentionRequested ?? nothing,
    attachFrom,
    send,
    stop,
    startVoiceCall: startVoiceCall ?? nothing,
    onSlashAction,
    onEmptied: onEmptied ?? nothing,
  });
  return <Composer {...state} handle={ref} actions={actions} canCall={Boolean(startVoiceCall)} />;
}

interface ComposerProps extends ComposerState {
  handle?: Ref<ComposerHandle>;
  actions: Required<Omit<ThreadComposerProps, keyof ComposerState | 'ref'>>;
  canCall: boolean;
}

const MAX_SHOWN_MENTIONS = 5;

const Composer = memo(function Composer(props: ComposerProps) {
  const { draftScope, composerMentionTargets: targets, attachmentIds, actions } = props;
  const { replyTargetId = null, replyQuote = null } = props;
  const [composer] = useState(() => {
    const { text, bindings } = readComposerDraft(draftScope);
    return createObservableStore<ComposerText>(composerText(text, bindings));
  });
  const state = useSyncExternalStore(composer.subscribe, composer.getSnapshot);
  const [dictation] = useState(() => createDictation(composer));
  const { listening, notice } = useSyncExternalStore(dictation.subscribe, dictation.getSnapshot);
  const { onCall = false, inFront = true, readingFiles = false } = props;
  // Calls need exclusive access to the microphone.
  const isCallBusy = useCallAudioBusy();
  const mayListen = inFront && !isCallBusy;
  useEffect(() => {
    if (!mayListen) dictation.cancel();
    return dictation.cancel;
  }, [dictation, mayListen]);
  // In the background, speech recognition gets no audio and would report an error.
  useEffect(
    () => subscribeAppState((state) => isForegroundState(state) || dictation.commit()),
    [dictation],
  );
  const { text, skill, mentionQuery } = state;
  const slashQuery = slashQueryOf(state);
  const field = useRef<TextInput>(null);

  // "Stop" moves the other buttons, possibly right before a tap.
  const unlessSecondTap = useSecondTapGuard(props.working);
  /** Whether the user has tapped "Stop", which "Send" then replaces, since the last message. */
  const hasStopped = useRef(false);
  const send = () => {
    hasStopped.current = false;
    dictation.cancel();
    actions.send();
    // The button becomes "Call". If it kept the focus, the next Enter would press it.
    if (!hasTouchKeyboard()) field.current?.focus();
  };

  useKeptDraft(composer, draftScope, inFront);
  useImperativeHandle(
    props.handle,
    () => ({
      snapshot() {
        const current = composer.getSnapshot();
        return {
          promptText: serializeComposerPrompt(current.text, current.skill),
          mentions: composerMentionsForPrompt(current.text, current.skill, current.bindings),
          skill: current.skill ?? null,
          replyTargetId,
          replyQuote,
          attachmentIds,
        };
      },
      reset() {
        dictation.cancel();
        composer.update(emptiedComposerText);
      },
      insert(inserted, mentions) {
        // The next result of the dictation would otherwise restore the earlier text.
        dictation.commit();
        composer.update((current) => withInsertedText(current, inserted, mentions));
        const { text, bindings } = composer.getSnapshot();
        if (draftScope) writeComposerDraft(draftScope, text, bindings);
      },
      addReply(reply) {
        dictation.commit();
        composer.update((current) => withReply(current, reply));
      },
      focus: () => void openKeyboardSoon(() => field.current),
    }),
    [composer, dictation, draftScope, replyTargetId, replyQuote, attachmentIds],
  );
  const isEmpty = text === '';
  const wasEmpty = useWasEmpty(text);
  useEffect(() => {
    if (isEmpty) actions.onEmptied();
  }, [isEmpty, actions]);
  useEffect(() => {
    if (mentionQuery) actions.onMentionRequested();
  }, [mentionQuery, actions]);

  const dropSkill = () => composer.update((current) => ({ ...current, skill: undefined }));
  const options = mentionQuery
    ? filterComposerMentionTargets(targets, mentionQuery.query).slice(0, MAX_SHOWN_MENTIONS)
    : [];
  const isSendable = text.trim() !== '' || skill !== undefined || attachmentIds.length > 0;
  return (
    <View style={styles.composer}>
      {options.length > 0 && (
        <MentionPicker
          options={options}
          onPick={(mention) => {
            composer.update((current) => withPickedMention(current, mention));
            field.current?.focus();
          }}
        />
      )}
      {slashQuery !== undefined && !mentionQuery && (
        <SlashPicker
          query={slashQuery}
          skills={props.agentSkills}
          onPickSkill={(picked) => {
            composer.update((current) => emptiedComposerText(current, picked));
            field.current?.focus();
          }}
          onPickAction={({ id }) => {
            composer.update(emptiedComposerText);
            actions.onSlashAction(id);
          }}
        />
      )}
      <DictationStatus listening={listening} notice={notice} />
      <View style={styles.row}>
        <AttachButton actions={props.attachActions} attachFrom={actions.attachFrom} />
        <ComposerFrame
          text={text}
          buttonCount={isCallBusy ? 1 : 2}
          onPress={() => openKeyboard(field.current)}
          buttons={
            <>
              {!isCallBusy && (
                <DictateButton
                  listening={listening}
                  onPress={() =>
                    listening
                      ? dictation.toggleDictation()
                      : unlessSecondTap(dictation.toggleDictation)
                  }
                />
              )}
              <SendOrCall
                offersCall={
                  props.canCall && !isSendable && !readingFiles && Boolean(props.botId) && !onCall
                }
                isCalling={props.isCalling ?? false}
                disabled={props.sending || !isSendable}
                isPreparing={readingFiles}
                onSend={() => (hasStopped.current ? unlessSecondTap(send) : send())}
                onCall={() => unlessSecondTap(actions.startVoiceCall)}
              />
            </>
          }
        >
          {skill && <SkillChip skill={skill} onRemove={dropSkill} />}
          <Field
            field={field}
            state={state}
            prompt={props.composerPrompt}
            onText={(typed) => {
              noteTyping();
              composer.update((current) => withFieldText(current, typed, targets));
            }}
            onSelection={(selection, isPending) =>
              composer.update((current) =>
                withFieldSelection(current, selection, targets, isPending),
              )
            }
            onShown={() => composer.update(withShownText)}
            onBackspace={() => wasEmpty() && dropSkill()}
          />
        </ComposerFrame>
        {props.working && (
          <StopButton
            isStopping={props.sending}
            onPress={() =>
              unlessSecondTap(() => {
                hasStopped.current = true;
                actions.stop();
              })
            }
          />
        )}
      </View>
    </View>
  );
}, isSameValue);

interface FieldProps
  extends Omit<MentionFieldProps, 'accessibilityLabel' | 'minHeight' | 'maxHeight'> {
  prompt: string;
}

const MAX_LINES = 5;

/** Grows with its text, up to five lines. */
function Field({ prompt, ...props }: FieldProps) {
  const { tokens } = useTheme();
  const lineHeight = useLineHeight();
  const isLow = useLowWindow();
  const { text, skill } = props.state;
  return (
    <View style={[styles.field, skill && !isLow && styles.belowSkill]}>
      <MentionField
        {...props}
        accessibilityLabel={prompt}
        minHeight={lineHeight}
        maxHeight={MAX_LINES * lineHeight}
      />
      {!text && !skill && (
        <Text
          aria-hidden
          importantForAccessibility="no"
          numberOfLines={1}
          style={[styles.prompt, { color: tokens.faintForeground }]}
        >
          {prompt}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  composer: { flexShrink: 1 },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 10, marginTop: 8 },
  field: { flexGrow: 1, flexShrink: 1, flexBasis: 96, minWidth: 96 },
  belowSkill: { flexBasis: '100%', flexShrink: 0 },
  prompt: { ...StyleSheet.absoluteFill, ...typeScale.body, pointerEvents: 'none' },
});
