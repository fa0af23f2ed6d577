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

/** Returns the state that all sections of the settings share. */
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

  /**
   * Runs an action that isn't part of the draft. An error is shown on the screen, or in an alert if
   * the screen has lost focus.
   */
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
    /** The saved bot. */
    bot,
    call,
    options,
    modelError,
    /** The edited bot. */
    draft: { ...saved, ...edited },
    isUnsaved: Object.keys(changes).length > 0,
    edit(next: BotEdits) {
      edits.edit(saved, next);
      // Removes reverted edits, unless a pending save is about to change the saved values.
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
