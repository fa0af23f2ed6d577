/*
 * Shows the settings that belong to this device: a row that opens the permissions dialog and an
 * expandable part with two chat switches. The switches read their values from the chat preferences
 * store and write back to it, so this component holds nothing but what is open or expanded.
 */
import { useState, useSyncExternalStore } from 'react';

import { useI18n } from '../appearance/language';
import {
  getCachedRemoteImagesEnabled,
  getCachedResponseStreamingEnabled,
  setRemoteImagesPreference,
  setResponseStreamingPreference,
  subscribeRemoteImages,
  subscribeResponseStreaming,
} from '../settings/chatPreferences';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';
import { MobilePermissionsModal } from './devicePermissions';

export function DeviceGroup() {
  const { t } = useI18n();
  // Passed to the modal as true or false, not undefined, which keeps the modal from deciding by
  // itself when to open.
  const [asksPermissions, setAsksPermissions] = useState(false);
  const [isExpanded, setExpanded] = useState(false);
  // Subscribing renders the switch again when the preference changes, including from elsewhere in
  // the app.
  const streams = useSyncExternalStore(
    subscribeResponseStreaming,
    getCachedResponseStreamingEnabled,
  );
  // Read even while the advanced part is collapsed, since a hook can't depend on that state.
  const loadsImages = useSyncExternalStore(subscribeRemoteImages, getCachedRemoteImagesEnabled);
  return (
    <>
      <SettingsGroup>
        <SettingsRow
          title={t('Device permissions')}
          chevron="right"
          onPress={() => setAsksPermissions(true)}
        />
        <SettingsRow
          title={t('Advanced')}
          chevron={isExpanded ? 'down' : 'right'}
          accessibilityLabel={t('Advanced')}
          aria-expanded={isExpanded}
          onPress={() => setExpanded(!isExpanded)}
        />
        {isExpanded && (
          <SettingsSwitch
            label={t('Stream replies')}
            value={streams}
            onChange={(on) => setResponseStreamingPreference(on ? 'on' : 'off')}
          />
        )}
        {isExpanded && (
          <SettingsSwitch
            label={t('Load web images automatically')}
            value={loadsImages}
            onChange={(on) => setRemoteImagesPreference(on ? 'on' : 'off')}
          />
        )}
      </SettingsGroup>
      <MobilePermissionsModal open={asksPermissions} onClose={() => setAsksPermissions(false)} />
    </>
  );
}
