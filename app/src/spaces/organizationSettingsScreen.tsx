/*
 * Shows the selected organization's name, links to create or join another one, and a guarded
 * deletion. `OrganizationSettings` picks the organization from the loaded list and decides whether
 * it may be deleted. `OrganizationPage` holds the busy and error state that renaming and deleting
 * share, and `DeleteGroup` only collects the confirmation. A deletion runs on the server first,
 * then the app moves to the space that the server returned.
 */
import type { Organization } from '@wemblix/client/spaces';
import { wordFor } from '@wemblix/i18n';
import { router } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { useSelectedSpaceId } from '../session/selectedSpace';
import { SettingsPage } from '../settings/settingsPage';
import { openFromSettingsSheet } from '../settings/settingsSheet';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import {
  FormError,
  LoadFailure,
  SettingsGroup,
  SettingsInputRow,
  SettingsRow,
} from '../ui/settingsRows';
import { removeOrganization } from './organizationChanges';
import { OrganizationName } from './organizationName';
import { leaveDeletedOrganization } from './organizationSwitching';
import { activeOrganization, useOrganizationsRead } from './organizations';

/** Settings of the selected organization. */
export function OrganizationSettings() {
  const { data: list, error, reload } = useOrganizationsRead();
  const organization = activeOrganization(list, useSelectedSpaceId());
  // A load error is shown only if there is no organization to display, so a failed reload doesn't
  // replace a page that is already usable.
  if (!organization)
    return (
      <SettingsPage>
        {error ? <LoadFailure message={error} onRetry={reload} /> : <ActivityIndicator />}
      </SettingsPage>
    );
  // Deleting must leave the user an organization they manage. Someone who manages one and is a
  // member of two others gets a count of 1, and no delete option.
  const managed = list?.organizations.filter(({ canManage }) => canManage) ?? [];
  // The key remounts the page when the organization changes. A typed confirmation or an error
  // can't carry over to another organization, and unmounting the name field saves a pending name
  // under the old id.
  return (
    <OrganizationPage
      key={organization.id}
      organization={organization}
      canDelete={organization.canManage && managed.length > 1}
    />
  );
}

interface OrganizationPageProps {
  organization: Organization;
  canDelete: boolean;
}

function OrganizationPage({ organization, canDelete }: OrganizationPageProps) {
  const { t, locale } = useI18n();
  // `busy` also disables the name field. While disabled, that field doesn't save on unmount, so a
  // deletion that closes the page sends no rename for the deleted organization.
  const { busy, error, run, runAlongside } = useBusyAction();
  const remove = async () => {
    // The inner call finishes first. If it throws, no space is switched and `run` receives the
    // error. `organization` comes from the render in which the user confirmed, so its `spaceIds`
    // still describe the deleted organization even if the list has been refreshed since.
    await leaveDeletedOrganization(organization, await removeOrganization(organization.id));
    return LEAVING;
  };
  return (
    <SettingsPage>
      <SettingsGroup
        label={wordFor('nameOfThing', locale)}
        accessibilityLabel={wordFor('nameOfThing', locale)}
      >
        {organization.canManage ? (
          <OrganizationName organization={organization} disabled={busy} run={runAlongside} />
        ) : (
          <SettingsRow title={organization.name} />
        )}
      </SettingsGroup>
      <SettingsGroup>
        <SettingsRow
          title={t('Create organization')}
          chevron="right"
          disabled={busy}
          onPress={() => openFromSettingsSheet(router, '/new-organization')}
        />
        <SettingsRow
          title={t('Join team')}
          chevron="right"
          disabled={busy}
          onPress={() => openFromSettingsSheet(router, '/join-team')}
        />
      </SettingsGroup>
      {canDelete && (
        <DeleteGroup
          name={organization.name}
          busy={busy}
          onDelete={() => void run(remove, undefined, t('Delete organization'))}
        />
      )}
      {error && <FormError>{error}</FormError>}
    </SettingsPage>
  );
}

interface DeleteGroupProps {
  name: string;
  busy: boolean;
  /**
   * Called only from the confirming row, which is enabled once the name matches. Progress comes
   * back through `busy`.
   */
  onDelete: () => void;
}

/** Requires the user to type the organization's name. */
function DeleteGroup({ name, busy, onDelete }: DeleteGroupProps) {
  const { t } = useI18n();
  /** The typed name; undefined while the confirmation is closed. */
  const [typed, setTyped] = useState<string>();
  // Outer spaces are ignored but case counts: 'Ada ' confirms 'Ada', 'ada' doesn't. While the
  // confirmation is closed, undefined equals no name. Closing it discards the typed text, so it
  // has to be typed again.
  const isConfirmed = typed?.trim() === name.trim();
  const request = t('Type {name} to confirm', { name });
  return (
    <SettingsGroup>
      <SettingsRow
        title={t('Delete organization')}
        destructive
        disabled={busy}
        dimmed={busy}
        aria-expanded={typed !== undefined}
        onPress={() => setTyped(typed === undefined ? '' : undefined)}
      />
      {typed !== undefined && (
        <SettingsInputRow
          accessibilityLabel={request}
          placeholder={request}
          autoCapitalize="none"
          autoCorrect={false}
          autoFocus
          readOnly={busy}
          value={typed}
          onChangeText={setTyped}
        />
      )}
      {typed !== undefined && (
        <SettingsRow
          title={t('Delete')}
          destructive
          disabled={busy || !isConfirmed}
          dimmed={busy || !isConfirmed}
          mark={busy && <ActivityIndicator size="small" />}
          onPress={onDelete}
        />
      )}
    </SettingsGroup>
  );
}
