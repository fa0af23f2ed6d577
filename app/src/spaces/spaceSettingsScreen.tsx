/*
 * Lets a space replace settings of the account with its own, one switch per setting. The server's
 * list of overrides drives the page: a switch is on if its setting is in the list, and a
 * successful save replaces the whole list. Turning a setting on also opens its screen if it has
 * one. All saves share one busy state, which disables the switches and the approval rows until the
 * save ends.
 */
import { settleChange } from '@wemblix/client/server';
import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import type { SpaceSetting } from '@wemblix/schema/shared';
import { router, useLocalSearchParams, useNavigation } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import {
  ApprovalModeRow,
  ApprovalRulesRow,
  useApprovalSettings,
} from '../approvals/approvalSettings';
import { confirmInAlert } from '../platform/alerts';
import { useServerRead } from '../server/serverRead';
import { SettingsPage } from '../settings/settingsPage';
import { settingsRpc } from '../settings/settingsRpc';
import { useBusyAction } from '../ui/busyAction';
import { NotFoundScreen } from '../ui/notFoundScreen';
import { FormError, LoadFailure, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { NativeSwitch } from '../ui/switch';

type SpaceTarget = Extract<SettingsTarget, { scope: 'space' }>;

/** Settings that a space can override, with the screens to edit them. */
const SCREENS = { models: '/models', credentials: '/vault', confirmations: undefined } as const;
/**
 * Includes `confirmations`, whose value is undefined: it can be customized, but its rows are on
 * this page instead of a screen of their own.
 */
type Customizable = keyof typeof SCREENS;

/** Settings in which a space differs from the account. */
export function SpaceSettingsScreen() {
  const { spaceId } = useLocalSearchParams();
  const target = settingsTarget(spaceId);
  if (target.scope !== 'space') return <NotFoundScreen />;
  // The key remounts the settings for another space, so a busy state or error of the previous one
  // doesn't carry over.
  return <SpaceSettings key={target.spaceId} target={target} />;
}

function SpaceSettings({ target }: { target: SpaceTarget }) {
  const { spaceId } = target;
  const { t } = useI18n();
  const navigation = useNavigation();
  const call = settingsRpc(target);
  // The target is part of the key, so the lists of two spaces are kept apart.
  const overrides = useServerRead(['spaceSettings/overrides', target], () =>
    call('spaceSettings/overrides'),
  );
  const account = useServerRead(['me', target], () => call('me'));
  const saving = useBusyAction();
  // Also false while the list is loading. The switches are disabled during that time, so this
  // isn't mistaken for a choice.
  const isOverridden = (setting: SpaceSetting) => overrides.data?.includes(setting) ?? false;
  const approvals = useApprovalSettings(target, isOverridden('confirmations'));

  const open = (setting: Customizable) => {
    const pathname = SCREENS[setting];
    if (pathname) router.navigate({ pathname, params: { spaceId } });
  };
  const customize = async (setting: Customizable, enabled: boolean) => {
    const losesSecrets = setting === 'credentials' && !enabled;
    // Asked before `saving.run`, so the page isn't busy while the alert is open. After a refusal
    // nothing has changed, and the switch still follows the list.
    if (losesSecrets && !(await confirmDeletion())) return;
    await saving.run(async () => {
      // Don't retry: that could delete secrets that were saved after the first request.
      const saved = await settleChange(
        call('spaceSettings/setOverride', { setting, enabled }),
        async () => {
          // Checks whether the change took effect anyway. With `enabled` false, a list that still
          // includes the setting gives undefined; one without it is returned as the saved list.
          const now = await call('spaceSettings/overrides');
          return now.includes(setting) === enabled ? now : undefined;
        },
      );
      // Must come before opening the screen, so that this page already shows the override when the
      // user returns.
      overrides.change(() => saved);
      // Open the settings to customize, unless the user has left the screen.
      if (enabled && navigation.isFocused()) open(setting);
    }, t('Could not save that preference'));
  };
  // Defined after `customize`, which is fine because that runs on a press, when the render has
  // finished.
  const confirmDeletion = () =>
    confirmInAlert({
      title: t("Delete this Space's credentials?"),
      confirm: t('Delete'),
      destructive: true,
    });

  // The title can be pressed only if the setting has a screen and is overridden. Otherwise
  // `onOpen` is undefined, which also removes the chevron.
  const row = (setting: Customizable, title: string, disabled = false) => (
    <CustomRow
      title={title}
      value={isOverridden(setting)}
      disabled={!overrides.data || saving.busy || disabled}
      onChange={(enabled) => void customize(setting, enabled)}
      onOpen={SCREENS[setting] && isOverridden(setting) ? () => open(setting) : undefined}
    />
  );
  // Hidden while the account loads and if its models are managed. If the account fails to load
  // without any data, the row is shown, so an error doesn't block access to the models.
  const hasModels = account.data ? !account.data.modelsManaged : account.error !== undefined;
  // An error of saving takes precedence over one of loading. Without a list there is nothing to
  // edit, so the message then comes with a retry.
  const failure = saving.error ?? overrides.error;
  return (
    <SettingsPage>
      {failure &&
        (overrides.data ? (
          <FormError>{failure}</FormError>
        ) : (
          <LoadFailure message={failure} onRetry={() => overrides.reload()} />
        ))}
      <SettingsGroup label={t('Customize')} accessibilityLabel={t('Customize')}>
        {hasModels && row('models', t('Models'))}
        {row('confirmations', t('Approvals'), approvals.pending)}
        {row('credentials', t('Vault'))}
      </SettingsGroup>
      {isOverridden('confirmations') && (
        <SettingsGroup>
          <ApprovalModeRow approvals={approvals} disabled={saving.busy} />
          {approvals.ruleCount > 0 && (
            <ApprovalRulesRow
              count={approvals.ruleCount}
              disabled={saving.busy}
              onPress={() => router.navigate({ pathname: '/approvals', params: { spaceId } })}
            />
          )}
        </SettingsGroup>
      )}
    </SettingsPage>
  );
}

interface CustomRowProps {
  title: string;
  value: boolean;
  disabled: boolean;
  onChange: (value: boolean) => void;
  /** Opens the settings of the space, if it has its own. */
  onOpen?: () => void;
}

/** The switch is next to the row, since screen readers ignore controls within a button. */
function CustomRow({ title, value, disabled, onChange, onOpen }: CustomRowProps): ReactNode {
  const { t } = useI18n();
  return (
    <View style={styles.row}>
      <View style={styles.title}>
        <SettingsRow title={title} chevron={onOpen && 'right'} onPress={onOpen} />
      </View>
      <NativeSwitch
        value={value}
        disabled={disabled}
        onValueChange={onChange}
        accessibilityLabel={t('Customize {setting}', { setting: title })}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingEnd: 16 },
  title: { flex: 1 },
});
