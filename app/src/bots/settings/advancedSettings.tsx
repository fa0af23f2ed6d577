/*
 * Lays out the advanced part of a bot's settings from one `BotForm`, which is also passed on to
 * the groups. Changes leave in two ways: the computer mode and the description go into the draft
 * through `edit`, whereas the permission switches call `change` for a single field. Models that
 * are managed and leader bots have fewer controls.
 */
import { BOT_DESCRIPTION_MAX_LENGTH, isLeaderBot } from '@wemblix/schema/bots';
import { View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { ComputerModePicker } from '../../computer/modePicker';
import { FormError } from '../../ui/settingsRows';
import { GrowingTextInput } from '../../ui/textEditing';
import type { BotForm } from './botForm';
import { InstructionsField } from './instructionsField';
import { LastRows } from './lastRows';
import { McpServersGroup } from './mcpServers';
import { ModelGroup } from './modelGroup';
import { SettingsBox, SwitchRow } from './settingsBox';
import { VoiceGroup } from './voiceGroup';

export function AdvancedSettings(form: BotForm) {
  const { t } = useI18n();
  // `options.me` may be missing, and the model group is then shown: it's hidden only if
  // `modelsManaged` is known to be true. `modelError` sits in the same block, so it disappears
  // together with the group.
  const { bot, draft, edit, options, modelError } = form;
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
      <VoiceGroup {...form} />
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
      <McpServersGroup {...form} />
      <LastRows {...form} />
    </View>
  );
}

/**
 * Reads the switches from `fields` and not from `draft`, because `change` works on one named field
 * at a time and gets its own failure text. `void` drops the returned promise, so the handlers
 * don't wait for it.
 */
function PermissionsGroup({ fields, change }: BotForm) {
  const { t } = useI18n();
  return (
    <SettingsBox label={t('Permissions')}>
      <SwitchRow
        label={t('Daily check-ins on unfinished work')}
        value={fields.dailyCheckIns}
        onChange={(isOn) => void change('dailyCheckIns', isOn, t('Could not save bot'))}
      />
      <SwitchRow
        label={t('Manage other bots')}
        value={fields.fleetManagement}
        onChange={(isOn) => void change('fleetManagement', isOn, t('Could not save bot'))}
      />
    </SettingsBox>
  );
}
