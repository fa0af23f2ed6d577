/*
 * Holds the notification settings in an observable store and passes changes on to the native
 * module. `read` fills the store; `update` merges a change into the current settings and gives the
 * result to a save queue, which writes the settings to show, or an error, back into the store.
 * Each save checks the session first, and a completed one is followed by the steps that depend on
 * the new settings.
 */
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
  /** Whether reading the settings has completed or failed. */
  isRead: boolean;
  error?: string;
}

/**
 * Store of the native notification settings. Changes are optimistic and saved one after another.
 */
export function createNotificationSettings() {
  const store = createObservableStore<NotificationState>({
    settings: DEFAULT_LIVE_NOTIFICATION_SETTINGS,
    isRead: false,
  });
  const change = (changes: Partial<NotificationState>) =>
    store.update((state) => ({ ...state, ...changes }));

  // Runs at the first change rather than when the store is created, so that the queue starts from
  // what `read` found and not from the defaults.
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
      // After a failed read the settings stay as they are, but `isRead` still becomes true, so the
      // switches don't stay disabled.
      const settings = await getLiveNotificationSettings().catch(() => undefined);
      change({ ...(settings && { settings }), isRead: true });
    },
    update(changed: Partial<LiveNotificationSettings>) {
      saves ??= startSaving();
      change({ error: undefined });
      // Always passes complete settings. After `{ messages: false }`, an update with `{
      // scheduledTasks: false }` contains both changes, since the first is already in the store.
      saves.update({ ...store.getSnapshot().settings, ...changed });
    },
    /** Resolves when all pending changes are saved. Never rejects. */
    flush: async () => saves?.flush().catch(() => {}),
  };
}

async function saveSettings(settings: LiveNotificationSettings): Promise<void> {
  // Captured before the token is loaded, so that a session or server that changes during the wait
  // is noticed by the check below.
  const { apiBase, sessionGeneration, selectionId } = captureRequestScope();
  const token = await loadSessionToken();
  // Never pass an ended session to the native module.
  if (!token || !isContextCurrent({ apiBase, sessionGeneration })) return;
  await setLiveNotificationSettings(settings, apiBase, token, selectionId ?? '');
}

async function followSettings({ liveConnection }: LiveNotificationSettings): Promise<void> {
  // Live status needs a permission of its own, so turning it on without that permission opens the
  // system page for it.
  if (liveConnection && !(await canPostPromotedNotifications()))
    await openPromotedNotificationSettings();
  await registerPushToken();
}
