/*
 * Shows the account's name and email as a settings row and lets the user edit the name in a
 * dialog. The draft decides whether the dialog is open: a string, even an empty one, opens it, and
 * undefined closes it. Saving goes to the server first, then into the local copy of the account,
 * and then triggers a reload.
 */
import { accountDisplay, displayName } from '@wemblix/client/server';
import type { Me } from '@wemblix/schema/account';
import { type ReactNode, useState } from 'react';

import { useI18n } from '../appearance/language';
import type { ServerRead } from '../server/serverRead';
import { updateAccountName } from '../server/signInRequests';
import { useBusyAction } from '../ui/busyAction';
import { NameDialog } from '../ui/nameDialog';
import { NAME_MAX_LENGTH } from '../ui/plainNameDialog';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

interface ProfileGroupProps {
  account: ServerRead<Me>;
  children?: ReactNode;
}

/** The user's profile. A tap changes the name. */
export function ProfileGroup({ account, children }: ProfileGroupProps) {
  const { data: me, change, reload } = account;
  const { t } = useI18n();
  const { label } = accountDisplay(me ?? {}, t('Your account'));
  // When the label already is the email, the detail line is left out so that the address does not
  // appear twice.
  const email = me && label !== me.email ? me.email : undefined;
  // Empty when the label is just the email, so the dialog does not offer the address as a name to
  // edit.
  const current = label === me?.email ? '' : displayName(me?.name, '');
  /** The typed name; undefined while the dialog is closed. */
  const [draft, setDraft] = useState<string>();
  const { busy, error, setError, run } = useBusyAction();

  // Also handles each change in the dialog, so an old error disappears as soon as the user types.
  const edit = (text: string | undefined) => {
    setDraft(text);
    setError(undefined);
  };
  // Ignored during a save, so the dialog is still there to show a failure.
  const close = () => {
    if (!busy) edit(undefined);
  };
  const save = (text: string) => {
    const name = text.trim();
    // An empty or unchanged name closes the dialog without a request.
    if (name === '' || name === current) return close();
    if (name.length > NAME_MAX_LENGTH) return setError(t('Use 80 characters or fewer'));
    void run(async () => {
      await updateAccountName(name);
      // Runs only after the server has accepted the name. If the request throws, the draft
      // survives and the user can try again.
      setDraft(undefined);
      change((user) => ({ ...user, name }));
      void reload();
    }, t('Could not update name'));
  };

  return (
    <>
      <SettingsGroup>
        <SettingsRow
          title={label}
          detail={email}
          prominent
          chevron="right"
          accessibilityLabel={t('Edit name')}
          aria-valuetext={email ? `${label}, ${email}` : label}
          disabled={!me || busy}
          dimmed={busy}
          onPress={() => edit(current)}
        />
        {children}
      </SettingsGroup>
      {draft !== undefined && (
        <NameDialog
          draft={draft}
          error={error}
          saving={busy}
          onChange={edit}
          onSave={save}
          onClose={close}
        />
      )}
    </>
  );
}
