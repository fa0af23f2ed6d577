import { type BotEdits, changedFields, savedDraft } from '@wemblix/client/bots';
import type { Bot } from '@wemblix/schema/bots';
import { useState, useSyncExternalStore } from 'react';

import { useI18n } from '../../appearance/language';
import { useModelsData } from '../../models/modelsData';
import type { rpc } from '../../server/procedureCall';
import { useBusyAction } from '../../ui/busyAction';
import { useEditor } from '../../ui/editor';
import { createBotEdits } from './botEdits';
import { type InstantFields, useInstantFields } from './instantFields';

export type BotForm = ReturnType<typeof useBotForm>;

/** Returns the state that all sections of the settings share. */
export function useBotForm(bot: Bot, spaceId: string | null, call: typeof rpc) {
  const { t } = useI18n();
  const { error: modelError, ...options } = useModelsData(spaceId);
  const [edits] = useState(() => createBotEdits(bot.id, call));
  const edited = useSyncExternalStore(edits.subscribe, edits.getSnapshot);
  const fields = useInstantFields(bot, edits.instant);
  const saved = savedDraft(bot, options);
  const changes = changedFields(bot, edited, options);
  const editor = useEditor({
    draft: { ...saved, ...changes },
    saved,
    canSave: fields.name.trim() !== '',
    save: () => edits.save(bot, options),
    failure: t('Could not save bot'),
  });
  // For actions outside of the draft. Their error is separate, so that they don't clear that of a save.
  const { error, runAlongside } = useBusyAction();

  return {
    ...editor,
    error: [...new Set([editor.error, error])].filter(Boolean).join('\n') || undefined,
    runAlongside,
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
      runAlongside(() => edits.instant.change(bot, name, value), fallback, t('Could not save bot')),
    restore: (version: Parameters<typeof edits.restore>[1]) =>
      void editor.run(() => edits.restore(bot, version), undefined, t('Could not save bot')),
  };
}
