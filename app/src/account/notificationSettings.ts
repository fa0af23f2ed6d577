import { errorText } from '@wemblix/client/server';
import { createObservableStore, createQueuedSave, isSameValue } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';

import {
  canPostPromotedNotifications,
  DEFAULT_LIVE_NOTIFICATION_SETTINGS,
  getLiveNotificationSettings,
  type LiveNotificationSettings,
  openPromotedNotificationSettings,
  setLiveNotificationSettings,
} from '../notifications/liveNotifications';
import { registerPushToken } from '../notifications/pushRegistration';
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { loadSessionToken } from '../session/sessionToken';

interface NotificationState {
  settings: LiveNotificationSettings;
  /** The device has told what it keeps, or has failed to. */
  isRead: boolean;
  error?: string;
}

/** Which notifications the device shows: changed at once, and saved one change after the other. */
export function createNotificationSettings() {
  const store = createObservableStore<NotificationState>({
    settings: DEFAULT_LIVE_NOTIFICATION_SETTINGS,
    isRead: false,
  });
  const change = (changes: Partial<NotificationState>) =>
    store.update((state) => ({ ...state, ...changes }));

  const startSaving = () =>
    createQueuedSave<LiveNotificationSettings>(store.getSnapshot().settings, {
      save: saveSettings,
      onSaved: followSettings,
      onChange: (settings) => change({ settings }),
      onError: (error) => change({ error: errorText(error, t('Could not update notifications')) }),
      equals: isSameValue,
    });
  let saves: ReturnType<typeof startSaving> | undefined;

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    clearError: () => change({ error: undefined }),
    async read() {
      const settings = await getLiveNotificationSettings().catch(() => undefined);
      change({ ...(settings && { settings }), isRead: true });
    },
    update(changed: Partial<LiveNotificationSettings>) {
      saves ??= startSaving();
      change({ error: undefined });
      saves.update({ ...store.getSnapshot().settings, ...changed });
    },
    /** Resolves once no save is under way; never fails. */
    settled: async () => saves?.flush().catch(() => {}),
  };
}

async function saveSettings(settings: LiveNotificationSettings): Promise<void> {
  const { apiBase, sessionGeneration, selectionId } = captureRequestScope();
  const token = await loadSessionToken();
  // The device must not be handed a session that is over.
  if (!token || !isContextCurrent({ apiBase, sessionGeneration })) return;
  await setLiveNotificationSettings(settings, apiBase, token, selectionId ?? '');
}

async function followSettings({ liveConnection }: LiveNotificationSettings): Promise<void> {
  if (liveConnection && !(await canPostPromotedNotifications()))
    await openPromotedNotificationSettings();
  await registerPushToken();
}
