/*
 * Lets the user choose the model of a bot, the connection it runs over and its thinking level. The
 * choices are derived from the loaded options and the current draft on each render, so a change of
 * model also changes which connections and levels are offered. Changes go into the draft through
 * `edit`; nothing is saved here.
 */
import { botThinkingLevels, chatModelPickerChoices, withModel } from '@wemblix/client/bots';
import { connectionsForModel, thinkingLevelLabel } from '@wemblix/client/models';
import { MODEL_SEARCH_THRESHOLD } from '@wemblix/client/text';
import type { ThinkingLevel } from '@wemblix/schema/shared';
import { router } from 'expo-router';

import { useI18n } from '../../appearance/language';
import { MenuPicker } from '../../ui/menuPicker';
import type { BotForm } from './botForm';
import { SettingsBox } from './settingsBox';

/** Opens a screen that returns the selected model as a route parameter. */
const openModelList = (botId: string, value: string) =>
  router.navigate({ pathname: '/bot-model', params: { botId, value } });

/** Model, connection and thinking level of the bot. */
export function ModelGroup({ bot, draft, edit, options }: BotForm) {
  const { t } = useI18n();
  const { modelKey, connectionId, thinkingLevel } = draft;
  // Above `MODEL_SEARCH_THRESHOLD` choices, pressing the picker opens the separate model list.
  // Otherwise the choice is made here, and `withModel` computes the edit, since other fields can
  // depend on the model.
  const models = chatModelPickerChoices(options, modelKey, t);
  const connections = connectionsForModel(options.connections, options.catalog, modelKey);
  const levels = botThinkingLevels(options, draft);
  // An empty id stands for the automatic choice and is not looked up. If the draft has "c9" but
  // only "c1" and "c2" are offered, the picker gets an extra entry for "c9", so the selection
  // stays visible, even when no connection is offered at all.
  const isUnavailable = connectionId !== '' && !connections.some(({ id }) => id === connectionId);
  // Choosing the current model or connection again makes no edit. This matters for the connection,
  // because changing it also resets the thinking level to the default.
  return (
    <SettingsBox label={t('Model')}>
      <MenuPicker
        plain
        label={t('Model')}
        showLabel={false}
        choices={models}
        value={modelKey}
        onChange={(key) => key !== modelKey && edit(withModel(options, draft, key))}
        onPress={
          models.length > MODEL_SEARCH_THRESHOLD ? () => openModelList(bot.id, modelKey) : undefined
        }
      />
      {modelKey !== '' && (connections.length > 0 || isUnavailable) && (
        <MenuPicker
          plain
          label={t('Connection')}
          choices={[
            { key: '', label: t('Automatic') },
            ...(isUnavailable ? [{ key: connectionId, label: t('Unavailable connection') }] : []),
            ...connections.map(({ id, label }) => ({ key: id, label })),
          ]}
          value={connectionId}
          onChange={(id) => id !== connectionId && edit({ connectionId: id, thinkingLevel: '' })}
        />
      )}
      {levels.length > 0 && (
        <MenuPicker
          plain
          label={t('Thinking')}
          choices={[
            { key: '', label: t('Default') },
            ...levels.map((level) => ({ key: level, label: thinkingLevelLabel(level, t) })),
          ]}
          value={thinkingLevel}
          placeholder={thinkingLevelLabel(thinkingLevel, t)}
          onChange={(level) => edit({ thinkingLevel: level as ThinkingLevel | '' })}
        />
      )}
    </SettingsBox>
  );
}
