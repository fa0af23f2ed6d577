/*
 * Reads the approval mode and the number of approval rules for one target, and draws them as
 * settings rows. The hook holds the last server answer and lays a newly chosen mode over it until
 * the save has ended. Its whole result goes into the mode row, which becomes a retry row when
 * loading has failed. The rules row gets just a count and a press handler.
 */
import { approvalModeChoices, approvalModeLabel } from '@wemblix/client/approvals';
import type { SettingsTarget } from '@wemblix/client/spaces';
import type { ApprovalMode } from '@wemblix/schema/integrations';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { useServerRead } from '../server/serverRead';
import { settingsRpc } from '../settings/settingsRpc';
import { useTask } from '../ui/busyAction';
import { showFailure } from '../ui/failureAlert';
import { ChoiceRow } from '../ui/menuRows';
import { SettingsRow } from '../ui/settingsRows';

// Settings rows for the actions that bots may take without confirmation.

type ApprovalSettings = ReturnType<typeof useApprovalSettings>;

/** `enabled` is false for a space that uses the settings of the account. */
export function useApprovalSettings(target: SettingsTarget, enabled = true) {
  const { t } = useI18n();
  const { scope } = target;
  const call = settingsRpc(target);
  const { data, error, loading, reload, change } = useServerRead(
    ['approvalSettings', target],
    async () => {
      const [settings, rules] = await Promise.all([
        call('autoReview/get', { scope }),
        call('approvalRules/list', { scope }),
      ]);
      return { settings, ruleCount: rules.length };
    },
    { enabled },
  );
  // While disabled or before the first answer, `settings` is undefined and `ruleCount` is 0, even
  // if `data` still holds an earlier answer.
  const { settings, ruleCount = 0 } = (enabled && data) || {};
  const { busy, run } = useTask();
  /** Optimistic value while saving. */
  const [chosen, setChosen] = useState<ApprovalMode>();

  async function save(mode: ApprovalMode) {
    setChosen(mode);
    const isSaved = await showFailure(async () => {
      // The answer of the server replaces the settings in the read data, while the spread keeps
      // `ruleCount`.
      const saved = await call('autoReview/set', { scope, mode });
      change((current) => ({ ...current, settings: saved }));
    }, t('Could not save that preference'));
    // After a failure the server may hold either mode, so it is asked again. Nothing waits for
    // that read.
    if (!isSaved) void reload();
    // Cleared last: after a successful save the read data already holds the new mode, so the row
    // doesn't flash back to the old one.
    setChosen(undefined);
  }
  return {
    settings: settings && { ...settings, mode: chosen ?? settings.mode },
    ruleCount,
    loadError: error,
    loading,
    pending: busy,
    setMode: (mode: ApprovalMode) => {
      // Does nothing before the settings are loaded, or for the mode that the server already has.
      if (settings && mode !== settings.mode) void run(() => save(mode));
    },
    retry: () => void reload(),
  };
}

interface ApprovalModeRowProps {
  approvals: ApprovalSettings;
  disabled?: boolean;
}

export function ApprovalModeRow({ approvals, disabled = false }: ApprovalModeRowProps) {
  const { settings, loadError, loading, pending, setMode, retry } = approvals;
  const { t } = useI18n();
  if (loadError)
    return (
      <SettingsRow
        title={t('Approvals')}
        detail={loadError}
        value={t('Retry')}
        disabled={disabled || loading}
        dimmed={loading}
        onPress={retry}
      />
    );

  // Auto mode can be stored while no checker is available. Then the mode stays selected and the
  // hint tells what is missing.
  const hint =
    settings?.mode === 'auto' && !settings.checkerAvailable
      ? t('Add a model in Settings to use this.')
      : undefined;
  // Without settings, the row is drawn disabled, with no choices and no value.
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
      onChange={setMode}
    />
  );
}

interface ApprovalRulesRowProps {
  /**
   * The row doesn't hide itself: a count of 0 would show as "0".
   */
  count: number;
  disabled?: boolean;
  onPress: () => void;
}

/** Opens the rules. Only rendered if there are any. */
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
