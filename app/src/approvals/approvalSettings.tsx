import { approvalModeChoices, approvalModeLabel } from '@wemblix/client/approvals';
import type { SettingsTarget } from '@wemblix/client/spaces';
import type { ApprovalMode } from '@wemblix/schema/integrations';
import { useIsFocused } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { useI18n } from '../appearance/language';
import { useServerReturn } from '../server/serverReturn';
import { ChoiceRow } from '../ui/menuRows';
import { SettingsRow } from '../ui/settingsRows';
import { type ApprovalState, createApprovalStore } from './approvalStore';

// The rows of other screens about what bots may do unasked.

interface ApprovalSettings extends ApprovalState {
  setMode: (mode: ApprovalMode) => Promise<void>;
  retry: () => void;
}

/**
 * Loaded each time that the screen comes to the front, while `enabled`. The target of the first drawing
 * stays: give the screen a key where it can change.
 */
export function useApprovalSettings(target: SettingsTarget, enabled = true): ApprovalSettings {
  const [store] = useState(() => createApprovalStore(target));
  const state = useSyncExternalStore(store.subscribe, store.getSnapshot);
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!enabled) return store.clear();
    if (!isFocused) return;
    void store.load();
    return store.dropLoad;
  }, [store, enabled, isFocused]);
  useServerReturn(() => {
    if (enabled) void store.load();
  });
  return { ...state, setMode: store.setMode, retry: () => void store.load() };
}

interface ApprovalModeRowProps {
  approvals: ApprovalSettings;
  disabled?: boolean;
}

export function ApprovalModeRow({ approvals, disabled = false }: ApprovalModeRowProps) {
  const { settings, loadError, pending, setMode, retry } = approvals;
  const { t } = useI18n();
  if (loadError)
    return (
      <SettingsRow
        title={t('Approvals')}
        detail={loadError}
        value={t('Retry')}
        disabled={disabled}
        onPress={retry}
      />
    );

  const hint =
    settings?.mode === 'auto' && !settings.checkerAvailable
      ? t('Add a model in Settings to use this.')
      : undefined;
  return (
    <ChoiceRow
      label={t('Approvals')}
      detail={hint}
      choices={
        settings
          ? approvalModeChoices(settings.mode, settings.checkerAvailable).map((key) => ({
              key,
              label: approvalModeLabel(key),
            }))
          : []
      }
      value={settings?.mode}
      shown={settings && approvalModeLabel(settings.mode)}
      disabled={disabled || pending || !settings}
      dimmed={pending}
      onChange={(mode) => void setMode(mode)}
    />
  );
}

interface ApprovalRulesRowProps {
  count: number;
  disabled?: boolean;
  onPress: () => void;
}

/** The way to the rules. Drawn only where there are any. */
export function ApprovalRulesRow({ count, disabled = false, onPress }: ApprovalRulesRowProps) {
  const { t } = useI18n();
  return (
    <SettingsRow
      title={t('Rules')}
      value={String(count)}
      chevron="right"
      disabled={disabled}
      onPress={onPress}
    />
  );
}
