import { chatModelPickerChoices } from '@wemblix/client/bots';
import { router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';

import { useI18n } from '../../appearance/language';
import { ModelPickerList } from '../../models/modelPicker';
import { useModelsData } from '../../models/modelsData';
import { shownSpaceId } from '../../session/spaceSelection';

/** The models that a bot can have, when they are too many for a menu. */
export function BotModelScreen() {
  const { botId = '', value = '' } = useLocalSearchParams<{ botId?: string; value?: string }>();
  const { t } = useI18n();
  const [spaceId] = useState(shownSpaceId);
  // The settings below have just read them.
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
