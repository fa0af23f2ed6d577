import { settleDeletion } from '@wemblix/client/server';
import { skillDisplayName, skillTemplate } from '@wemblix/client/skills';
import type { AgentSkill } from '@wemblix/schema/skills';
import { Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, TextInput } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { confirmInAlert } from '../platform/alerts';
import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { SettingsPage } from '../settings/settingsPage';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NativeActionButton } from '../ui/actionButton';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { trailingHeaderOptions } from '../ui/headerButtons';
import { useLeaveScreen } from '../ui/leaveScreen';
import { LoadFailure } from '../ui/settingsRows';
import { useUnsavedWork } from '../ui/unsavedWork';
import { createSkillSaver } from './skillSaver';

/** One skill as its document: a new one, unless the route names one. */
export function SkillScreen() {
  const { id } = useLocalSearchParams<{ id?: string }>();
  const call = useOpenedSpaceRpc();
  return id ? (
    <SavedSkill key={id} id={id} call={call} />
  ) : (
    <SkillEditor call={call} initialText={skillTemplate()} />
  );
}

function SavedSkill({ id, call }: { id: string; call: typeof rpc }) {
  const { t } = useI18n();
  const { data, error, reload } = useServerRead(
    ['agentSkills/get', id],
    () => call('agentSkills/get', { skillId: id }),
    { failure: t('Could not load skill'), isKept: false },
  );
  // What is being written stays, whatever is loaded later.
  if (data) return <SkillEditor call={call} saved={data} initialText={data.content} />;
  return (
    <SettingsPage>
      {error ? (
        <LoadFailure message={error} onRetry={() => void reload()} />
      ) : (
        <ActivityIndicator accessibilityLabel={t('Loading…')} />
      )}
    </SettingsPage>
  );
}

interface SkillEditorProps {
  call: typeof rpc;
  saved?: AgentSkill;
  initialText: string;
}

function SkillEditor({ call, saved, initialText }: SkillEditorProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const leave = useLeaveScreen();
  const [skill, setSkill] = useState(saved);
  const [text, setText] = useState(initialText);
  const [savedText, setSavedText] = useState(initialText);
  const [save] = useState(() => createSkillSaver(call, saved?.id));
  const { busy, error, run } = useBusyAction();
  const isReadOnly = skill?.readOnly === true;
  const canSave = !busy && text.trim() !== '' && text !== (skill?.content ?? '');

  const submit = (whenMade?: () => void) =>
    run(async () => {
      const changed = await save(text);
      setSavedText(text);
      if (skill || !whenMade) {
        setSkill(changed);
        return undefined;
      }
      whenMade();
      return LEAVING;
    }, t('Could not save skill'));
  useUnsavedWork(text !== savedText && !busy, canSave ? () => submit() : undefined);
  const remove = async ({ id: skillId, name }: AgentSkill) => {
    const isSure = await confirmInAlert({
      title: t('Delete {name}?', { name }),
      confirm: t('Delete'),
      destructive: true,
    });
    if (!isSure) return;
    await run(async () => {
      await settleDeletion(() => call('agentSkills/remove', { skillId }));
      leave();
      return LEAVING;
    }, t('Could not delete skill'));
  };
  return (
    <SettingsPage error={error}>
      <Stack.Screen
        options={{
          title: skill ? skillDisplayName(skill, t) : t('New skill'),
          ...(isReadOnly
            ? { headerRight: undefined }
            : trailingHeaderOptions(t('Save'), () => void submit(leave), !canSave)),
        }}
      />
      <TextInput
        accessibilityLabel="SKILL.md"
        multiline
        scrollEnabled={false}
        autoCapitalize="none"
        autoCorrect={false}
        spellCheck={false}
        editable={!isReadOnly && !busy}
        value={text}
        onChangeText={setText}
        style={styles.editor}
      />
      {skill && !isReadOnly && (
        <NativeActionButton
          label={t('Delete')}
          prominence="destructive"
          disabled={busy}
          onPress={() => void remove(skill)}
        />
      )}
    </SettingsPage>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    editor: {
      minHeight: 320,
      padding: 16,
      borderRadius: 16,
      fontFamily: 'monospace',
      fontSize: 14,
      lineHeight: 21,
      textAlignVertical: 'top',
      color: native.label,
      backgroundColor: native.groupedCell,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
  });
