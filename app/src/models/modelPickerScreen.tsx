/*
 * Shows the model picker for a request that another screen has stored. The route supplies the ID,
 * the request supplies the choices and texts, and the picked key goes back to the request store,
 * whose answer decides where to go next.
 */
import { useLocalSearchParams, useNavigation, useRouter } from 'expo-router';
import { useEffect, useState } from 'react';

import { useI18n } from '../appearance/language';
import { useLeaveScreen } from '../ui/leaveScreen';
import { ModelPickerList } from './modelPicker';
import { modelPickerRequest, selectPickerModel } from './pickerRequests';

/** Model picker, opened by a request of another screen. */
export function SettingsModelPickerScreen() {
  const { requestId = '' } = useLocalSearchParams<{ requestId?: string }>();
  return <RequestedPicker key={requestId} requestId={requestId} />;
}

function RequestedPicker({ requestId }: { requestId: string }) {
  // Kept in state, because a selection deletes the request from the store while this screen may
  // still render.
  const [request] = useState(() => modelPickerRequest(requestId));
  const { t } = useI18n();
  const navigation = useNavigation();
  const router = useRouter();
  const leave = useLeaveScreen();
  const title = request?.title ?? t('Model');
  useEffect(() => navigation.setOptions({ title }), [navigation, title]);

  return (
    <ModelPickerList
      choices={request?.choices ?? []}
      connectChoices={request?.connectChoices}
      selectedKey={request?.selectedKey ?? ''}
      providerLabel={request?.providerLabel}
      emptyMessage={request?.emptyMessage}
      error={request ? null : t('Could not load model settings')}
      onSelect={({ key }) => {
        // True means that the request is done, so the screen closes. A route replaces the picker,
        // so going back skips it. False, as after a second tap on a completed request, does
        // nothing.
        const next = selectPickerModel(requestId, key);
        if (next === true) leave();
        else if (next) router.replace(next);
      }}
    />
  );
}
