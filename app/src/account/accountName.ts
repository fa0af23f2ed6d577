/*
 * Holds the state of the rename dialog in an observable store and sends the new name to the
 * server. A successful save closes the dialog and then reports the name through onSaved; a failed
 * one keeps the dialog and its draft with an error. Opening, closing and saving again do nothing
 * while a save is running.
 */
import { errorText } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';

import { updateAccountName } from '../server/signInRequests';
import { NAME_MAX_LENGTH } from '../ui/plainNameDialog';

/** State of the open dialog. */
interface NameEdit {
  current: string;
  draft: string;
  saving: boolean;
  error?: string;
}

interface AccountNameEditorOptions {
  onSaved: (name: string) => void;
}

/** Store for renaming the account. Its snapshot is undefined while the dialog is closed. */
export function createAccountNameEditor({ onSaved }: AccountNameEditorOptions) {
  const edit = createObservableStore<NameEdit | undefined>(undefined);
  const isSaving = () => edit.getSnapshot()?.saving === true;
  // A closed dialog stays closed: undefined is passed through instead of being turned into a
  // partial state.
  const change = (changes: Partial<NameEdit>) =>
    edit.update((open) => open && { ...open, ...changes });

  return {
    subscribe: edit.subscribe,
    getSnapshot: edit.getSnapshot,
    editName(current: string) {
      if (!isSaving()) edit.set({ current, draft: current, saving: false });
    },
    changeDraft: (draft: string) => change({ draft, error: undefined }),
    clearError: () => change({ error: undefined }),
    closeNameDialog() {
      if (!isSaving()) edit.set(undefined);
    },
    async saveName(text: string) {
      if (isSaving()) return;
      const name = text.trim();
      // With "Ann" as the current name, " Ann " trims to the same text, so the dialog closes
      // without a request.
      if (name === '' || name === edit.getSnapshot()?.current) return edit.set(undefined);
      if (name.length > NAME_MAX_LENGTH) return change({ error: t('Use 80 characters or fewer') });
      change({ saving: true, error: undefined });
      try {
        await updateAccountName(name);
      } catch (error) {
        return change({ saving: false, error: errorText(error, t('Could not update name')) });
      }
      // Sets the store directly, as closeNameDialog would do nothing while saving is still true.
      edit.set(undefined);
      onSaved(name);
    },
  };
}
