/*
 * Shows the account's connections sorted by name, each with a menu, and a last row that adds a
 * provider. The catalog only supplies provider names for the rows. Nothing is changed here:
 * presses and menu actions go to the callbacks of the parent, and a disconnection has to be
 * confirmed first.
 */
import { isSameProvider } from '@wemblix/client/models';
import {
  connectionDisplayName,
  type ModelCatalogEntry,
  type ModelCredential,
} from '@wemblix/schema/models';

import { useI18n } from '../appearance/language';
import { RowMenu } from '../ui/rowMenu';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { confirmDisconnection } from './connectionParts';

interface ModelProvidersProps {
  catalog: readonly ModelCatalogEntry[];
  credentials: readonly ModelCredential[];
  onManage: (connection: ModelCredential) => void;
  onAdd: () => void;
  onDisconnect: (connection: ModelCredential) => void;
}

/** Lists the connections of the account, and adds new ones. */
export function ModelProviders(props: ModelProvidersProps) {
  const { catalog, credentials, onManage, onAdd, onDisconnect } = props;
  const { t } = useI18n();
  // Mapping creates a new array, so sorting in place leaves the credentials of the parent
  // untouched.
  const rows = credentials
    .map((connection) => {
      const { provider } = connection;
      // The first model of the provider is enough, because only the provider's name is needed. A
      // provider that the catalog doesn't contain shows its ID.
      const known = catalog.find((model) => isSameProvider(model.provider, provider));
      const providerName = known?.providerName ?? provider;
      return { connection, providerName, name: connectionDisplayName(connection, providerName) };
    })
    .sort((one, other) => one.name.localeCompare(other.name));

  // A needed sign-in takes precedence over the provider name. The provider is omitted if the title
  // already starts with it: for the provider Acme, "Acme 2" gets no detail, while "Work" gets
  // "Acme".
  const detailOf = ({ connection, providerName, name }: (typeof rows)[number]) => {
    if (connection.reconnectRequired) return t('Sign in again');
    return name.startsWith(providerName) ? undefined : providerName;
  };
  // Declining the confirmation ends here, and the parent isn't told.
  const disconnect = async (connection: ModelCredential, name: string) => {
    if (await confirmDisconnection(name)) onDisconnect(connection);
  };

  return (
    <SettingsGroup label={t('Providers')}>
      {rows.map((row) => {
        const { connection, name } = row;
        // Only the wording depends on how the connection authenticates. Both labels belong to the
        // same action, which is also what a press on the row does.
        const renew = connection.authKind === 'oauth' ? t('Sign in again') : t('Replace API key');
        return (
          <RowMenu
            key={connection.id}
            title={name}
            actions={[
              { id: 'manage', title: renew },
              { id: 'disconnect', title: t('Disconnect'), attributes: { destructive: true } },
            ]}
            onAction={(action) => {
              if (action === 'manage') onManage(connection);
              if (action === 'disconnect') void disconnect(connection, name);
            }}
          >
            {(trigger) => (
              <SettingsRow
                {...trigger}
                title={name}
                detail={detailOf(row)}
                chevron="right"
                onPress={() => onManage(connection)}
              />
            )}
          </RowMenu>
        );
      })}
      <SettingsRow key="add" title={t('Add provider')} tinted onPress={onAdd} />
    </SettingsGroup>
  );
}
