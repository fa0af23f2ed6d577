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
  /** Why the last change failed; nothing once another begins. */
  onError: (error: string | undefined) => void;
}

/** A field that renames the organization when its editing ends, also by leaving the screen. */
export function OrganizationName({ organization, disabled, onError }: OrganizationNameProps) {
  const { t, locale } = useI18n();
  const [draft, setDraft] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  /** What the server has said no to: leaving the screen does not ask again. */
  const [refused, setRefused] = useState<string>();

  /** The name to save; nothing when it is the one that the organization has. */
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
      if (!mayHaveArrived(error)) setRefused(name);
    }
    setSaving(false);
  };

  // A field that goes away with its screen never ends its editing.
  const finishOnLeaving = useEffectEvent(() => {
    const name = changedName();
    if (name && name !== refused)
      rename(name).catch((error) => showAlert(t('Could not update name'), errorText(error)));
  });
  useEffect(() => () => finishOnLeaving(), []);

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
