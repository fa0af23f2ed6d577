import { mayHaveArrived } from '@wemblix/client/server';
import type { Organization } from '@wemblix/client/spaces';
import { wordFor } from '@wemblix/i18n';
import { useEffect, useEffectEvent, useState } from 'react';

import { useI18n } from '../appearance/language';
import { rpc } from '../server/procedureCall';
import type { RunTask } from '../ui/busyAction';
import { reportsEndOfEditing } from '../ui/endEditing';
import { SettingsInputRow } from '../ui/settingsRows';
import { refreshOrganizations } from './organizations';

interface OrganizationNameProps {
  organization: Organization;
  disabled: boolean;
  /** Sends the new name, and shows the error if that fails. */
  run: RunTask;
}

/** Renames the organization when editing ends or the screen is closed. */
export function OrganizationName({ organization, disabled, run }: OrganizationNameProps) {
  const { t, locale } = useI18n();
  const [draft, setDraft] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  /** A rejected name, which isn't sent again when the screen is closed. */
  const [rejected, setRejected] = useState<string>();

  /** Returns the name to save, or undefined if it hasn't changed. */
  const changedName = () => {
    const name = draft?.trim();
    return isSaving || disabled || name === organization.name ? undefined : name;
  };
  const rename = async (name: string) => {
    try {
      await rpc('organizations/rename', { organizationId: organization.id, name });
    } catch (error) {
      if (!mayHaveArrived(error)) setRejected(name);
      throw error;
    }
    await refreshOrganizations();
  };
  const save = (name: string) => run(() => rename(name), undefined, t('Could not update name'));

  const finish = async () => {
    const name = changedName();
    if (!name) {
      if (!isSaving) setDraft(undefined);
      return;
    }
    setSaving(true);
    if (await save(name)) setDraft(undefined);
    setSaving(false);
  };

  // `onEndEditing` isn't called if the field unmounts while it is edited.
  const finishOnUnmount = useEffectEvent(() => {
    const name = changedName();
    if (name && name !== rejected) void save(name);
  });
  useEffect(() => () => finishOnUnmount(), []);

  return (
    <SettingsInputRow
      accessibilityLabel={wordFor('nameOfThing', locale)}
      maxLength={60}
      returnKeyType="done"
      readOnly={disabled || isSaving}
      value={draft ?? organization.name}
      onChangeText={setDraft}
      {...reportsEndOfEditing(finish)}
    />
  );
}
