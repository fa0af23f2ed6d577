import { chatModelPickerChoices } from '@wemblix/client/bots';
import { router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';

import { useI18n } from '../../appearance/language';
import { ModelPickerList } from '../../models/modelPicker';
import { useModelsData } from '../../models/modelsData';
import { shownSpaceId } from '../../session/spaceSelection';

/** Lists the models for a bot if there are too many for a menu. */
export function BotModelScreen() {
  const { botId = '', value = '' } = useLocalSearchParams<{ botId?: string; value?: string }>();
  const { t } = useI18n();
  const [spaceId] = useState(shownSpaceId);
  // The settings screen has just loaded them.
  const { error, ...options } = useModelsData(spaceId, () => true);
  return (
    <ModelPickerList
      choices={options.me ? chatModelPickerChoices(options, value, t) : null}
      selectedKey={value}
      error={options.me ? undefined : error}
      onSelect={({ key: model }) =>
        router.dismissTo({ pathname: '/bot-settings', params: { botId, model } })
      }
    />
  );
}
