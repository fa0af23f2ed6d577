/*
 * Lists the account's passkeys and lets the user add or delete them. Support is checked first, and
 * the list is requested only when that check gives true. Adding and deleting take the same path:
 * run the operation, then read the list again, with one busy flag and one error for both. A failed
 * read of the list is shown beside that error and adds a retry row.
 */
import { formatLocalDate } from '@wemblix/client/text';
import { dateLocaleForUi } from '@wemblix/i18n';

import { useI18n } from '../appearance/language';
import { confirmInAlert } from '../platform/alerts';
import { useServerRead } from '../server/serverRead';
import { passwordResetCapabilities } from '../server/signInRequests';
import {
  addPasskey,
  deletePasskey,
  listPasskeys,
  type Passkey,
  passkeysAvailable,
} from '../signIn/passkeys';
import { useBusyAction } from '../ui/busyAction';
import { ActionsRow } from '../ui/menuRows';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

/** The account's passkeys, if the server and the device support them. */
export function PasskeyGroup() {
  const offered = useServerRead(['passkeysAvailable'], async () =>
    passkeysAvailable(await passwordResetCapabilities()),
  );
  // A separate component, so that its hooks, and with them the request for the list, don't run
  // before support is confirmed.
  return offered.data ? <Passkeys /> : null;
}

function Passkeys() {
  const { t } = useI18n();
  const failure = t('Could not continue');
  const passkeys = useServerRead(['passkeys'], listPasskeys, { failure });
  const { busy, error, run } = useBusyAction();
  const { data, error: listError } = passkeys;
  // Shows nothing while the first read is running. If that read fails, the group appears with the
  // error and the retry row, but without passkeys.
  if (!data && !listError) return null;

  // The reload is part of the busy action, so the "Add passkey" row stays disabled until the new
  // list is there. An operation that throws skips the reload.
  const change = (operation: () => Promise<unknown>) =>
    run(async () => {
      await operation();
      await passkeys.reload();
    }, failure);
  // Asks before `change` starts, so nothing is marked busy while the question is open, and
  // declining leaves everything as it was. A passkey without a name is called by the generic word,
  // here and in its row.
  const remove = async ({ id, name }: Passkey) => {
    const title = t('Delete {name}?', { name: name ?? t('Passkey') });
    if (await confirmInAlert({ title, confirm: t('Delete'), destructive: true }))
      void change(() => deletePasskey(id));
  };

  return (
    <SettingsGroup label={t('Passkeys')} error={[listError, error].filter(Boolean).join('\n')}>
      {data?.map((passkey) => (
        <ActionsRow
          key={passkey.id}
          title={passkey.name ?? t('Passkey')}
          detail={creationDate(passkey)}
          dimmed={busy}
          actions={[{ id: 'delete', title: t('Delete'), attributes: { destructive: true } }]}
          onAction={() => void remove(passkey)}
        />
      ))}
      <SettingsRow
        title={t('Add passkey')}
        tinted
        disabled={busy}
        dimmed={busy}
        onPress={() => void change(addPasskey)}
      />
      {listError && (
        <SettingsRow
          title={t('Retry')}
          tinted
          disabled={passkeys.loading}
          dimmed={passkeys.loading}
          onPress={() => void passkeys.reload()}
        />
      )}
    </SettingsGroup>
  );
}

function creationDate({ createdAt }: Passkey): string | undefined {
  const date = new Date(createdAt);
  // A date that can't be parsed has NaN as its time; the row then goes without a detail.
  if (Number.isNaN(date.getTime())) return undefined;
  return formatLocalDate(date, dateLocaleForUi(), { dateStyle: 'medium' });
}
