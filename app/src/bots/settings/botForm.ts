import { type BotEdits, changedFields, savedDraft } from '@wemblix/client/bots';
import { errorText } from '@wemblix/client/server';
import type { Bot } from '@wemblix/schema/bots';
import { useNavigation } from 'expo-router';
import { useState, useSyncExternalStore } from 'react';

import { useI18n } from '../../appearance/language';
import { useModelsData } from '../../models/modelsData';
import { showAlert } from '../../platform/alerts';
import type { rpc } from '../../server/procedureCall';
import { useEditor } from '../../ui/editor';
import { createBotEdits } from './botEdits';
import { type InstantFields, useInstantFields } from './instantFields';

export type BotForm = ReturnType<typeof useBotForm>;

/** What the sections of the settings share. */
export function useBotForm(bot: Bot, spaceId: string | null, call: typeof rpc) {
  const { t } = useI18n();
  const navigation = useNavigation();
  const { error: modelError, ...options } = useModelsData(spaceId);
  const [edits] = useState(() => createBotEdits(bot.id, call));
  const edited = useSyncExternalStore(edits.subscribe, edits.getSnapshot);
  const fields = useInstantFields(bot, edits.instant);
  const saved = savedDraft(bot, options);
  const changes = changedFields(bot, edited, options);
  const { setError, ...editor } = useEditor({
    draft: { ...saved, ...changes },
    saved,
    canSave: fields.name.trim() !== '',
    save: () => edits.save(bot, options),
    failure: t('Could not save bot'),
  });

  /** Runs what is not part of the draft. Whoever has left the screen sees the failure in an alert. */
  const attempt = async (title: string, task: () => Promise<unknown>, fallback?: string) => {
    setError(undefined);
    try {
      await task();
    } catch (error) {
      if (navigation.isFocused()) setError(errorText(error, fallback));
      else void showAlert(title, errorText(error, t('Try again.')));
    }
  };

  return {
    ...editor,
    /** The bot as it is saved. */
    bot,
    call,
    options,
    modelError,
    /** The bot as it is edited. */
    draft: { ...saved, ...edited },
    isUnsaved: Object.keys(changes).length > 0,
    edit(next: BotEdits) {
      edits.edit(saved, next);
      // What was changed back is no edit, unless the save under way changes just that.
      if (!editor.busy) edits.drop(saved);
    },
    fields,
    change: <Name extends keyof InstantFields>(
      name: Name,
      value: InstantFields[Name],
      fallback?: string,
    ) =>
      void attempt(t('Could not save bot'), () => edits.instant.change(bot, name, value), fallback),
    attempt,
    restore: (version: Parameters<typeof edits.restore>[1]) =>
      void editor.run(() => edits.restore(bot, version)),
  };
}
