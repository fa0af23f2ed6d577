import { errorText, mayHaveArrived } from '@wemblix/client/server';
import type { Organization } from '@wemblix/client/spaces';
import { wordFor } from '@wemblix/i18n';
import { useEffect, useEffectEvent, useState } from 'react';

import { useI18n } from '../appearance/language';
import { showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { reportsEndOfEditing } from '../ui/endEditing';
import { SettingsInputRow } from '../ui/settingsRows';
import { refreshOrganizations } from './organizations';

interface OrganizationNameProps {
  organization: Organization;
  disabled: boolean;
  /** Called with the error of a change, or with undefined when a new one begins. */
  onError: (error: string | undefined) => void;
}

/** Renames the organization when editing ends or the screen is closed. */
export function OrganizationName({ organization, disabled, onError }: OrganizationNameProps) {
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
    await rpc('organizations/rename', { organizationId: organization.id, name });
    await refreshOrganizations();
  };

  const finish = async () => {
    const name = changedName();
    if (!name) {
      if (!isSaving) setDraft(undefined);
      return;
    }
    setSaving(true);
    onError(undefined);
    try {
      await rename(name);
      setDraft(undefined);
    } catch (error) {
      onError(errorText(error));
      if (!mayHaveArrived(error)) setRejected(name);
    }
    setSaving(false);
  };

  // `onEndEditing` isn't called if the field unmounts while it is edited.
  const finishOnUnmount = useEffectEvent(() => {
    const name = changedName();
    if (name && name !== rejected)
      rename(name).catch((error) => showAlert(t('Could not update name'), errorText(error)));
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
