/*
 * Loads one external conversation with its bot, and edits how the bot behaves there: which
 * messages it replies to, its instructions and how it treats automated senders. The edits form a
 * draft next to the saved policy, and both have the same shape so that they can be compared.
 * Saving sends the whole draft, puts it into the loaded room and then leaves the screen. A failed
 * save keeps the draft for another attempt, and a room that has disappeared replaces the editor
 * only if nothing is unsaved.
 */
import {
  ambientValue,
  type ListenMode,
  listenMode,
  requireFewPolicies,
  roomAutomatedSenders,
  withTypedHours,
} from '@wemblix/client/chatApps';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import { type Bot, TEAM_CHAT_RULES_MAX_LENGTH } from '@wemblix/schema/bots';
import type { ExternalConversation, ExternalConversationPolicy } from '@wemblix/schema/spaces';
import { Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, TextInput, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { showAlert } from '../platform/alerts';
import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { useKeptText } from '../session/keptText';
import { SettingsPage } from '../settings/settingsPage';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NativeActionButton } from '../ui/actionButton';
import { useDraft, useEditor } from '../ui/editor';
import { trailingHeaderOptions } from '../ui/headerButtons';
import { ChoiceRow } from '../ui/menuRows';
import { NotFoundScreen } from '../ui/notFoundScreen';
import { LoadFailure, SettingsGroup, SettingsLabel } from '../ui/settingsRows';
import { hasUnsavedWork } from '../ui/unsavedWork';
import { AutomatedSenders } from './automatedSenders';

/**
 * The bot is needed along with the conversation because its own settings are what the room falls
 * back to.
 */
interface Room {
  conversation: ExternalConversation;
  bot: Bot;
}

/**
 * Resolves to null if the conversation or its bot is missing, which the screen shows as not found.
 * A failed request rejects instead, so that it can be retried.
 */
async function loadRoom(call: typeof rpc, conversationId: string): Promise<Room | null> {
  const [{ current }, bots] = await Promise.all([call('spaces/list'), call('bots/list')]);
  const conversation = current.externalConversations.find(({ id }) => id === conversationId);
  const bot = bots.find(({ id }) => id === conversation?.botId);
  if (conversation && bot) return { conversation, bot };
  // After an error, the screen keeps the loaded room, and with it the unsaved changes.
  if (hasUnsavedWork()) throw new Error(t("This page isn't available"));
  return null;
}

/** Settings of a bot for an external conversation. */
export function TeamConversationSettings() {
  const { conversationId } = useLocalSearchParams<{ conversationId: string }>();
  // The key remounts the editor for another conversation, so drafts and typed hours can't carry
  // over to it.
  return <TeamConversation key={conversationId} id={conversationId} />;
}

function TeamConversation({ id }: { id: string }) {
  const { t } = useI18n();
  const call = useOpenedSpaceRpc();
  const {
    data: room,
    error,
    loading,
    reload,
    show,
  } = useServerRead(['chatRoom', id], () => loadRoom(call, id), { isKept: false });
  // The room is checked before the error, so the editor stays mounted when a later read fails.
  // Undefined means not loaded yet, while null means that the room is gone.
  if (room) return <RoomEditor call={call} room={room} onSaved={show} />;
  // Clears the header button, since the "Save" that the editor placed there would otherwise
  // outlive it.
  if (room === null)
    return (
      <>
        <Stack.Screen options={{ headerRight: undefined }} />
        <NotFoundScreen />
      </>
    );
  return (
    <SettingsPage>
      {error && !loading && <LoadFailure message={error} onRetry={() => reload()} />}
      {loading && <ActivityIndicator accessibilityLabel={t('Loading…')} />}
    </SettingsPage>
  );
}

interface RoomEditorProps {
  call: typeof rpc;
  room: Room;
  onSaved: (room: Room) => void;
}

function RoomEditor({ call, room, onSaved }: RoomEditorProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const { conversation, bot } = room;
  // Missing values and empty rules become null, as they do in the draft. Otherwise an untouched
  // room could seem to have changes, for example when its rules are an empty string.
  const saved: ExternalConversationPolicy = {
    teamChatAmbientEnabled: conversation.teamChatAmbientEnabled ?? null,
    teamChatRules: conversation.teamChatRules || null,
    automatedSenderPolicies: conversation.automatedSenderPolicies,
  };
  const [mode, setMode] = useDraft(listenMode(saved.teamChatAmbientEnabled));
  const [instructions, setInstructions] = useDraft(saved.teamChatRules ?? '');
  const [policies, setPolicies] = useDraft(saved.automatedSenderPolicies);
  // Keeps the hours as typed, by sender id, so that the field can hold unfinished or excessive
  // input. The draft gets usable numbers from `withTypedHours`: a typed 1000 is saved as 720.
  const [typedHours, setTypedHours] = useState<ReadonlyMap<string, string>>(new Map());
  const senders = roomAutomatedSenders(policies, conversation.automatedSenders);
  const draft: ExternalConversationPolicy = {
    teamChatAmbientEnabled: ambientValue(mode),
    teamChatRules: instructions || null,
    automatedSenderPolicies: withTypedHours(policies, senders, typedHours),
  };

  // The key contains the conversation id, so that text kept for one room isn't restored in
  // another.
  useKeptText(`conversation ${conversation.id}`, {
    text: instructions,
    saved: saved.teamChatRules ?? '',
    restore: setInstructions,
  });
  const { canSave, busy, saveAndLeave } = useEditor({
    draft,
    saved,
    async save() {
      try {
        // Throws before anything is sent, and inside the try block so that its message appears in
        // the same alert as an error from the server.
        requireFewPolicies(draft.automatedSenderPolicies);
        await call('externalConversations/updatePolicy', {
          externalConversationId: conversation.id,
          ...draft,
        });
      } catch (failure) {
        void showAlert(errorText(failure, t('Could not save')));
        // False keeps the screen open with the draft, so the user can save again.
        return false;
      }
      // Makes the draft the loaded state before the screen is left, so the editor no longer
      // compares against the old policy.
      onSaved({ ...room, conversation: { ...conversation, ...draft } });
      return true;
    },
  });

  const modes: { key: ListenMode; label: string }[] = [
    { key: 'inherit', label: t('Same as {bot}', { bot: bot.name }) },
    { key: 'listen', label: t('Every message') },
    { key: 'mentions', label: t('Mentions only') },
  ];
  // Inheriting gives null, so the bot's own setting decides what the row shows. The operator must
  // be ??, because false stands for "Mentions only" and must win over a bot that listens to every
  // message.
  const repliesToAll = ambientValue(mode) ?? bot.teamChatAmbientEnabled;
  // The inputs are locked while saving, so the draft can't drift from what was sent. Empty
  // instructions are saved as null, and the field then shows the bot's own rules as a placeholder.
  // Typed hours go into a new Map, since React would ignore an update with the same object.
  return (
    <SettingsPage>
      <Stack.Screen
        options={{
          title: conversation.displayName || t('External conversation'),
          ...trailingHeaderOptions(t('Save'), () => void saveAndLeave(), !canSave),
        }}
      />
      <SettingsGroup>
        <ChoiceRow
          label={t('Replies to')}
          choices={modes}
          value={mode}
          shown={repliesToAll ? t('Every message') : t('Mentions only')}
          disabled={busy}
          onChange={setMode}
        />
      </SettingsGroup>
      <View style={styles.instructions}>
        <View style={styles.heading}>
          <SettingsLabel>{t('Instructions for this room')}</SettingsLabel>
          {instructions !== '' && (
            <NativeActionButton
              label={t('Reset')}
              prominence="quiet"
              size="compact"
              disabled={busy}
              onPress={() => setInstructions('')}
            />
          )}
        </View>
        <TextInput
          accessibilityLabel={t('Instructions for this room')}
          multiline
          scrollEnabled={false}
          maxLength={TEAM_CHAT_RULES_MAX_LENGTH}
          placeholder={bot.teamChatRules || undefined}
          placeholderTextColor={native.tertiaryLabel}
          editable={!busy}
          value={instructions}
          onChangeText={setInstructions}
          style={styles.field}
        />
      </View>
      <AutomatedSenders
        senders={senders}
        policies={policies}
        typedHours={typedHours}
        disabled={busy}
        onChange={setPolicies}
        onTypeHours={(senderId, typed) =>
          setTypedHours((known) => new Map(known).set(senderId, typed))
        }
      />
    </SettingsPage>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    instructions: { gap: 2 },
    heading: {
      // Keeps its height while the button is hidden.
      minHeight: 30,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingEnd: 10,
    },
    field: {
      minHeight: 120,
      padding: 16,
      borderRadius: 16,
      fontSize: 17,
      lineHeight: 24,
      textAlignVertical: 'top',
      color: native.label,
      backgroundColor: native.groupedCell,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
  });
