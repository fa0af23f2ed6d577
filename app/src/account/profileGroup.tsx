import { accountDisplay, displayName } from '@wemblix/client/server';
import type { Me } from '@wemblix/schema/account';
import { type ReactNode, useState, useSyncExternalStore } from 'react';

import { useI18n } from '../appearance/language';
import type { ServerRead } from '../server/serverRead';
import { NameDialog } from '../ui/nameDialog';
import { useOfflineError } from '../ui/offlineError';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { createAccountNameEditor } from './accountName';

interface ProfileGroupProps {
  account: ServerRead<Me>;
  children?: ReactNode;
}

/** The user's profile. A tap changes the name. */
export function ProfileGroup({ account, children }: ProfileGroupProps) {
  const { data: me, change, reload } = account;
  const { t } = useI18n();
  const { label } = accountDisplay(me ?? {}, t('Your account'));
  const email = me && label !== me.email ? me.email : undefined;

  const [editor] = useState(() =>
    createAccountNameEditor({
      onSaved(name) {
        change((user) => ({ ...user, name }));
        void reload();
      },
    }),
  );
  const edit = useSyncExternalStore(editor.subscribe, editor.getSnapshot);
  useOfflineError(edit?.error, editor.clearError);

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
          disabled={!me}
          dimmed={edit?.saving}
          onPress={() => editor.editName(label === me?.email ? '' : displayName(me?.name, ''))}
        />
        {children}
      </SettingsGroup>
      {edit && (
        <NameDialog
          draft={edit.draft}
          error={edit.error}
          saving={edit.saving}
          onChange={editor.changeDraft}
          onSave={editor.saveName}
          onClose={editor.closeNameDialog}
        />
      )}
    </>
  );
}
