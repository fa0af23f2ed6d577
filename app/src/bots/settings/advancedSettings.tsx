import { BOT_DESCRIPTION_MAX_LENGTH, isLeaderBot } from '@wemblix/schema/bots';
import { useSyncExternalStore } from 'react';
import { View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { ComputerModePicker } from '../../computer/modePicker';
import type { rpc } from '../../server/procedureCall';
import { FormError } from '../../ui/settingsRows';
import { GrowingTextInput } from '../../ui/textEditing';
import type { BotForm } from './botForm';
import { InstructionsField } from './instructionsField';
import { LastRows } from './lastRows';
import { McpServersGroup } from './mcpServers';
import { ModelGroup } from './modelGroup';
import { SettingsBox, SwitchRow } from './settingsBox';
import { VoiceGroup } from './voiceGroup';

interface AdvancedSettingsProps {
  form: BotForm;
  call: typeof rpc;
  /** Why the models could not be loaded. */
  modelError?: string;
}

export function AdvancedSettings({ form, call, modelError }: AdvancedSettingsProps) {
  const { t } = useI18n();
  const { bot, draft, edit, editor, options } = form;
  return (
    <View style={{ gap: 24 }}>
      {!options.me?.modelsManaged && (
        <View style={{ gap: 12 }}>
          <ModelGroup {...form} />
          {modelError && <FormError>{modelError}</FormError>}
        </View>
      )}
      <SettingsBox label={t('Computer')}>
        <ComputerModePicker
          plain
          value={draft.computerMode}
          onChange={(computerMode) => edit({ computerMode })}
        />
      </SettingsBox>
      <VoiceGroup form={form} call={call} />
      <PermissionsGroup {...form} />
      <InstructionsField {...form} />
      {!isLeaderBot(bot) && (
        <SettingsBox label={t('Description')}>
          <GrowingTextInput
            label={t('Description')}
            placeholder={t('What this bot is for')}
            value={draft.description}
            onChangeText={(description) => edit({ description })}
            maxLength={BOT_DESCRIPTION_MAX_LENGTH}
            inset={0}
          />
        </SettingsBox>
      )}
      <McpServersGroup botId={bot.id} call={call} />
      <LastRows botId={bot.id} call={call} tell={editor.tell} />
    </View>
  );
}

/** What the bot may do unasked. */
function PermissionsGroup({ bot, editor }: BotForm) {
  const { t } = useI18n();
  const { instant, clearError } = editor;
  const { dailyCheckIns, fleetManagement } = instant.shown(
    bot,
    useSyncExternalStore(instant.subscribe, instant.getSnapshot),
  );
  return (
    <SettingsBox label={t('Permissions')}>
      <SwitchRow
        label={t('Daily check-ins on unfinished work')}
        value={dailyCheckIns}
        onChange={(isOn) => {
          clearError();
          instant.change(bot, 'dailyCheckIns', isOn);
        }}
      />
      <SwitchRow
        label={t('Manage other bots')}
        value={fleetManagement}
        onChange={(isOn) => {
          clearError();
          instant.change(bot, 'fleetManagement', isOn);
        }}
      />
    </SettingsBox>
  );
}
