/*
 * Shows one app with its accounts and tools, and lets the user add, rename or remove accounts or
 * uninstall the app. `AppDetail` derives the accounts and the busy states from the shared
 * integrations data and passes them to the rows, whose changes go back through `apps` and return
 * as new data. Label drafts stay local to each `AccountRow` until they are saved. `AppTools` loads
 * its list separately and is mounted anew when the set of connected accounts changes.
 */
import { typeScale } from '@wemblix/client/appearance';
import { toolLabel } from '@wemblix/client/approvals';
import { catalogItemAccounts, catalogItemKey } from '@wemblix/client/integrations';
import type { Connection, ConnectionCatalogItem } from '@wemblix/schema/integrations';
import { CONNECTION_LABEL_MAX_LENGTH } from '@wemblix/schema/models';
import { useEffect, useEffectEvent, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { NativeActionButton } from '../ui/actionButton';
import { RowButton } from '../ui/rowButton';
import { LoadFailure, SettingsGroup, SettingsInputRow, SettingsRow } from '../ui/settingsRows';
import { uninstallingKey } from './appActions';
import { ICON_SIZE } from './connectorGrid';
import { ConnectorIcon } from './connectorIcon';
import type { IntegrationsScreenState } from './useIntegrations';

interface AppDetailProps {
  integrations: IntegrationsScreenState;
  app: ConnectionCatalogItem;
  onClose: () => void;
}

/** The user's accounts of an app, and its tools. */
export function AppDetail({ integrations, app, onClose }: AppDetailProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { data, apps, state } = integrations;
  const accounts = catalogItemAccounts(data.connections, app);
  // Only connected accounts count for the key of `AppTools`. With accounts "a" and "b" connected
  // the key is "a,b"; once "b" is revoked it is "a", and the tools are read again. A pending
  // account changes nothing until it is connected.
  const connectedIds = accounts.filter(({ status }) => status === 'connected').map(({ id }) => id);
  // Kept here and not in `AppTools`, which loses its own state whenever its key changes. A
  // collapsed list thus stays collapsed.
  const [showsTools, setShowsTools] = useState(true);
  // There is one busy key for all actions, so comparing it tells which one is running. Either of
  // these two disables both uninstalling and adding an account.
  const isConnecting = data.busyKey === catalogItemKey(app);
  const isUninstalling = data.busyKey === uninstallingKey(app);
  // Closes the screen only if the action succeeded and no account is left. The accounts are read
  // from `state` again, because `data` in this closure still dates from the render in which the
  // button was pressed.
  const uninstall = async () => {
    if (!(await apps.uninstall(app))) return;
    // Another device may have connected an account meanwhile.
    if (catalogItemAccounts(state.getSnapshot().connections, app).length === 0) onClose();
  };
  return (
    <>
      {data.error && <LoadFailure message={data.error} onRetry={() => state.retryRefresh()} />}
      <NativeActionButton
        variant="text"
        fill={false}
        label={t('Back')}
        icon={{ android: 'chevron-back' }}
        onPress={onClose}
      />
      <View style={styles.header}>
        <ConnectorIcon name={app.name} logo={app.logo} size={ICON_SIZE} />
        <Text role="heading" numberOfLines={2} style={styles.name}>
          {app.name}
        </Text>
        <RowButton
          label={isUninstalling ? t('Working…') : t('Uninstall')}
          accessibilityLabel={t('Uninstall')}
          prominence="destructive"
          disabled={isUninstalling || isConnecting}
          onPress={() => void uninstall()}
        />
      </View>
      <SettingsGroup label={t('Accounts')}>
        {accounts.map((account) => (
          <AccountRow
            key={account.id}
            integrations={integrations}
            account={account}
            isUninstalling={isUninstalling}
          />
        ))}
        <SettingsRow
          title={isConnecting ? t('Working…') : t('Add another')}
          accessibilityLabel={t('Add another {name}', { name: app.name })}
          tinted
          disabled={isConnecting || isUninstalling}
          dimmed={isConnecting || isUninstalling}
          onPress={() => void apps.connect(app)}
        />
      </SettingsGroup>
      <AppTools
        // Reload the tools when the connected accounts change.
        key={connectedIds.join()}
        app={app}
        isExpanded={showsTools}
        onToggle={() => setShowsTools(!showsTools)}
      />
    </>
  );
}

interface AccountRowProps extends Pick<AppDetailProps, 'integrations'> {
  account: Connection;
  /**
   * Blocks removing a single account while all of them are being revoked, and saving a draft when
   * the row unmounts.
   */
  isUninstalling: boolean;
}

/**
 * An editable label with a button that revokes the account. The label is saved when the field
 * loses focus or the row unmounts, not on each keystroke.
 */
function AccountRow({ integrations, account, isUninstalling }: AccountRowProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { data, apps } = integrations;
  // `undefined` means that nothing was edited, and the stored name is shown. An empty string is a
  // draft of its own, so the field can be cleared while typing.
  const [draft, setDraft] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  const isRemoving = data.busyKey === account.id;
  const save = async () => {
    // Blur and unmount can both ask for a save, so a second one is ignored while the first is
    // running. An untouched or blank field sends nothing.
    if (isSaving || !draft?.trim()) return;
    setSaving(true);
    // The draft is dropped only on success, after which the field shows the stored name again.
    // After a failure the typed text remains, and the next blur tries again.
    if (await apps.renameAccount(account, draft)) setDraft(undefined);
    setSaving(false);
  };
  // `onEndEditing` isn't called if the field unmounts while it is edited.
  const saveOnUnmount = useEffectEvent(() => {
    // A row that disappears because its account is being revoked must not send a rename for that
    // account.
    if (!isRemoving && !isUninstalling) void save();
  });
  // With no dependencies, the cleanup doesn't run on ordinary renders, which would save after
  // every keystroke. The effect event still sees the draft and the flags of the latest render.
  useEffect(() => () => saveOnUnmount(), []);
  // The field is locked while saving: text typed in the meantime would be lost when the draft is
  // cleared.
  return (
    <View>
      <SettingsInputRow
        accessibilityLabel={t('Account label')}
        maxLength={CONNECTION_LABEL_MAX_LENGTH}
        returnKeyType="done"
        editable={!isSaving}
        value={draft ?? account.displayName}
        onChangeText={setDraft}
        onBlur={() => void save()}
        trailing={
          <RowButton
            label={isRemoving ? t('Working…') : t('Remove')}
            accessibilityLabel={t('Remove {name}', { name: account.displayName })}
            prominence="destructive"
            disabled={isRemoving || isUninstalling}
            onPress={() => void apps.revokeAccount(account)}
          />
        }
      />
      {/* Below the name, since large text leaves no room beside it. */}
      {account.status === 'pending' && <Text style={styles.pending}>{t('Pending')}</Text>}
    </View>
  );
}

interface AppToolsProps {
  app: ConnectionCatalogItem;
  isExpanded: boolean;
  onToggle: () => void;
}

/**
 * The list of tools under a row that expands and collapses it. The tools are requested even while
 * the list is collapsed, since the title shows their number.
 */
function AppTools({ app, isExpanded, onToggle }: AppToolsProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { connectorId, slug: provider } = app;
  // The key contains both arguments of the call, so the results of different apps are kept apart.
  const { data, error } = useServerRead(['connections/tools', connectorId, provider], () =>
    rpc('connections/tools', { connectorId, provider }),
  );
  // `undefined` stands for loading. An error without data becomes an empty list, which ends the
  // spinner; data that is present is shown despite an error.
  const tools = data ?? (error === undefined ? undefined : []);
  // One tool has its own text, since the counted one is plural. An empty array is truthy and gives
  // a count of 0, while the plain "Tools" appears only during loading.
  const title =
    tools?.length === 1
      ? t('1 tool')
      : tools
        ? t('{count} tools', { count: tools.length })
        : t('Tools');
  return (
    <SettingsGroup>
      <SettingsRow
        title={title}
        aria-expanded={isExpanded}
        chevron={isExpanded ? 'down' : 'right'}
        onPress={onToggle}
      />
      {isExpanded && (
        <View style={styles.tools}>
          {!tools && <ActivityIndicator accessibilityLabel={t('Loading tools…')} />}
          {tools?.length === 0 && <Text style={styles.tool}>{t('No tools available.')}</Text>}
          {tools?.map(({ name }) => (
            <Text key={name} style={styles.tool}>
              {toolLabel(name)}
            </Text>
          ))}
        </View>
      )}
    </SettingsGroup>
  );
}

/**
 * The name takes the room left between the icon and the button, so a long one wraps instead of
 * pushing the button out. The side padding of 16 also applies to the pending state and the tools,
 * which keeps them aligned with each other.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    header: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    name: { flex: 1, fontSize: 20, fontWeight: '600', color: native.label },
    tools: { paddingHorizontal: 16, paddingVertical: 12, gap: 8 },
    tool: { fontSize: 15, color: native.secondaryLabel },
    pending: {
      ...typeScale.caption,
      paddingHorizontal: 16,
      paddingBottom: 12,
      color: native.secondaryLabel,
    },
  });
