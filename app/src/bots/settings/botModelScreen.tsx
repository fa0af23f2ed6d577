import { chatModelPickerChoices } from '@wemblix/client/bots';
import { router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';

import { useI18n } from '../../appearance/language';
import { ModelPickerList } from '../../models/modelPicker';
import { shownSpaceId } from '../../session/spaceSelection';
import { useModelOptions } from './modelOptions';

/** The models that a bot can have, when they are too many for a menu. */
export function BotModelScreen() {
  const { botId = '', value = '' } = useLocalSearchParams<{ botId?: string; value?: string }>();
  const { t } = useI18n();
  const [spaceId] = useState(shownSpaceId);
  const { options, error } = useModelOptions(spaceId, { reuse: true });
  return (
    <ModelPickerList
      choices={options.isLoaded ? chatModelPickerChoices(options, value, t) : null}
      selectedKey={value}
      error={error}
      onSelect={({ key: model }) =>
        router.dismissTo({ pathname: '/bot-settings', params: { botId, model } })
      }
    />
  );
}
