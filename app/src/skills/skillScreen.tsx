/*
 * Loads a skill into a text draft and saves, creates or deletes it through the RPC of the opened
 * space. The text on screen is the draft, and the loaded content, or a template for a new skill,
 * is what it is compared with. Typing, restoring and saving all record contents in one set, which
 * the check before an update reads to tell the user's own versions from those of others. After a
 * save, the shown skill takes over the typed text, so draft and saved text agree again.
 */
import { type CreationAttempts, captureSession, settleDeletion } from '@wemblix/client/server';
import { skillDisplayName, skillTemplate } from '@wemblix/client/skills';
import { dateLocaleForUi } from '@wemblix/i18n';
import type { AgentSkill, AgentSkillCatalogEntry } from '@wemblix/schema/skills';
import { Stack, useLocalSearchParams } from 'expo-router';
import { useId, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, TextInput } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { confirmInAlert } from '../platform/alerts';
import { useServerRead } from '../server/serverRead';
import { useKeptText } from '../session/keptText';
import { shownSpaceId } from '../session/spaceSelection';
import { SettingsPage } from '../settings/settingsPage';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NativeActionButton } from '../ui/actionButton';
import { useDraft, useEditor } from '../ui/editor';
import { trailingHeaderOptions } from '../ui/headerButtons';
import { LoadFailure } from '../ui/settingsRows';
import { createSkill } from './createSkill';

/**
 * Compared with the string's length, so it counts UTF-16 units. Exactly 100,000 passes and 100,001
 * is refused.
 */
const SKILL_MAX_LENGTH = 100_000;

/** Editor for a skill, or for a new one if the route has no id. */
export function SkillScreen() {
  const { id } = useLocalSearchParams<{ id?: string }>();
  // The key gives each id an editor of its own, so the draft, attempts and known contents of one
  // skill don't carry over to another.
  return <SkillEditor key={id} id={id} />;
}

function SkillEditor({ id }: { id?: string }) {
  const { t, locale } = useI18n();
  const styles = useThemedStyles(createStyles);
  const call = useOpenedSpaceRpc();
  // A new skill has no id for the cache key yet. This one keeps two open editors for new skills
  // from sharing an entry.
  const newId = useId();
  const {
    data: skill,
    error: loadError,
    reload,
    show,
  } = useServerRead<AgentSkillCatalogEntry & Pick<AgentSkill, 'content'>>(
    ['agentSkills/get', id ?? newId],
    () => call('agentSkills/get', { skillId: id }),
    { failure: t('Could not load skill'), enabled: id !== undefined, isKept: false },
  );
  const savedText = skill?.content ?? skillTemplate();
  const [text, setText] = useDraft(savedText);
  // Kept as long as the editor, so that saving again after a lost response can find the skill that
  // the first request made.
  const [attempts] = useState<CreationAttempts>({});
  /** Contents that the user has seen or saved here. Any other content is somebody else's change. */
  const known = useRef(new Set<string>());
  // Example: 'A' is loaded and the first keystroke adds it to the known contents. If a refetch
  // then brings 'B', the text no longer equals the saved one, 'B' stays unknown, and the next save
  // is refused once.
  const edit = (typed: string) => {
    // A refetch during the edits doesn't count, since the draft hides its result.
    if (text === savedText) known.current.add(savedText);
    setText(typed);
  };
  // Also true after a failed load, as there is no skill then either. Meanwhile savedText is the
  // template, which must not pass for this skill's saved text, so the kept text gets undefined
  // instead.
  const isLoading = id !== undefined && !skill;
  const forgetText = useKeptText(`skill ${shownSpaceId()} ${id}`, {
    text,
    saved: isLoading ? undefined : savedText,
    restore: edit,
  });
  /** Rejects if somebody else has changed the skill, since it has no history. The next call replaces it. */
  async function update(skillId: string) {
    // Taken before the wait, so that a change of session during the read stops the update from
    // being sent.
    const isSameSession = captureSession();
    const { content } = await call('agentSkills/get', { skillId });
    if (!isSameSession()) throw new Error(t('Something went wrong. Try again.'));
    // Example: the user has seen 'A' and the server holds 'B'. This call adds 'B' and throws, and
    // the next one finds it known and writes. If the server holds 'C' by then, that call is
    // refused as well.
    if (!known.current.has(content)) {
      known.current.add(content);
      throw new Error(t('This has been changed since. Open it again.'));
    }
    const saved = await call('agentSkills/update', { skillId, content: text });
    // The server may have reformatted it.
    known.current.add(saved.content);
    return saved;
  }
  // For a new skill there is no content to compare with, so even the untouched template can be
  // saved. An existing skill must differ from what is shown as saved.
  const { busy, canSave, error, save, saveAndLeave, run, leave } = useEditor({
    draft: text,
    saved: savedText,
    canSave: text.trim() !== '' && text !== skill?.content,
    async save() {
      // Checked first, so a refused text neither reaches the server nor counts as known.
      if (text.length > SKILL_MAX_LENGTH) {
        const limit = new Intl.NumberFormat(dateLocaleForUi(locale)).format(SKILL_MAX_LENGTH);
        throw new Error(t('{name} (over {limit})', { name: 'SKILL.md', limit }));
      }
      // Before the request, since its response may be lost.
      known.current.add(text);
      const saved = skill ? await update(skill.id) : await createSkill(call, text, attempts);
      forgetText();
      // Shows the typed text, not the server's version, so that canSave turns false even if the
      // server has reformatted it.
      show({ ...saved, content: text });
    },
    failure: t('Could not save skill'),
  });
  const remove = async ({ id: skillId, name }: AgentSkillCatalogEntry) => {
    const isSure = await confirmInAlert({
      title: t('Delete {name}?', { name }),
      confirm: t('Delete'),
      destructive: true,
    });
    if (!isSure) return;
    // The screen is left only once the deletion has settled. If it rejects, leave isn't reached
    // and the failure is reported here.
    await run(async () => {
      await settleDeletion(() => call('agentSkills/remove', { skillId }));
      return leave();
    }, t('Could not delete skill'));
  };

  // Stands below all hooks, because React needs the same hooks to run in each render.
  if (isLoading)
    return (
      <SettingsPage>
        {loadError ? (
          <LoadFailure message={loadError} onRetry={() => reload()} />
        ) : (
          <ActivityIndicator accessibilityLabel={t('Loading…')} />
        )}
      </SettingsPage>
    );
  const isReadOnly = skill?.readOnly === true;
  // Saving an existing skill keeps the editor open, while a new one is saved and left. A read-only
  // skill gets neither a save button nor a delete button, and its text can't be edited.
  return (
    <SettingsPage error={error}>
      <Stack.Screen
        options={{
          title: skill ? skillDisplayName(skill, t) : t('New skill'),
          ...(isReadOnly
            ? { headerRight: undefined }
            : trailingHeaderOptions(
                t('Save'),
                () => void (skill ? save() : saveAndLeave()),
                !canSave,
              )),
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
        onChangeText={edit}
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
