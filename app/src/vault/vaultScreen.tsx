/*
 * Lists the items of one vault and lets the user open, reveal, add, edit, save and remove them. A
 * secret reaches the screen through `shown` or `editor`, and both are filled from `openInPrivate`,
 * which blocks pictures first. The counter in `view` is compared after the waits, so a result that
 * comes after the user has moved on is dropped. Revealing, opening the editor and removing share
 * one `useBusyAction`, whose error appears either on the page or in the sheet of the item. Saving
 * goes straight to the vault.
 */
import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import {
  billingChoices,
  editableKind,
  type ReadableVaultItem,
  readableItem,
  vaultItemTitle,
} from '@wemblix/client/vault';
import { isIdentityConfirmationRequired } from '@wemblix/schema/account';
import type { BotSecretMetadata, VaultKind, VaultRevealed } from '@wemblix/schema/vault';
import { useFocusEffect, useLocalSearchParams } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert } from '../platform/alerts';
import { isAppInForeground, subscribeAppState } from '../platform/appForeground';
import { allowPictures, keepOutOfPictures } from '../platform/screenPrivacy';
import { SettingsPage } from '../settings/settingsPage';
import { NO_ALERT, useBusyAction } from '../ui/busyAction';
import { FormError, LoadFailure } from '../ui/settingsRows';
import { useIdentityConfirmation } from './identityDialog';
import { VaultItemEditor } from './itemEditor';
import { ItemList } from './itemList';
import { VaultItemSheet } from './itemSheet';
import { RevealedDialog } from './revealedDialog';
import { useVault } from './vaultState';

/**
 * Without `item`, the editor creates a new item of `kind`. `revealed` is filled for logins and
 * cards, whose secrets are read before the editor opens.
 */
interface EditorRequest {
  kind: VaultKind;
  item?: ReadableVaultItem;
  revealed?: VaultRevealed;
}

/** The secrets of the account or of a space. */
export function VaultScreen() {
  const { spaceId } = useLocalSearchParams();
  const target = settingsTarget(spaceId);
  // A link can change the space of an open screen. Without the key, an item that was opened in one
  // space could be saved in another.
  return <Vault key={target.scope === 'space' ? target.spaceId : ''} target={target} />;
}

function Vault({ target }: { target: SettingsTarget }) {
  const { t } = useI18n();
  const vault = useVault(target);
  const { items, loadError } = vault;
  const { busy, error, setError, run } = useBusyAction();
  const { withIdentityConfirmation, identityDialog } = useIdentityConfirmation();
  const [selectedName, setSelectedName] = useState<string>();
  const [editor, setEditor] = useState<EditorRequest>();
  // Keeps its own copy of the title, so the dialog doesn't depend on the item still being selected
  // or listed.
  const [shown, setShown] = useState<{ title: string; revealed: VaultRevealed }>();
  /** The item of the last action. */
  const [actedOn, setActedOn] = useState<string>();
  // Looked up by name on every render, so an open sheet shows the current data and closes by
  // itself once its item leaves the list.
  const selected = items?.find(({ name }) => name === selectedName);
  const contacts = billingChoices(items ?? []);

  /** Changes when an item is opened or closed: a secret that arrives later is no longer wanted. */
  const view = useRef(0);
  // Every call raises the counter, even one that selects the same name again. A ref also lets
  // callbacks of older renders read the current value, which a state variable would not.
  const select = useCallback((name?: string) => {
    view.current += 1;
    setSelectedName(name);
  }, []);
  // Returns a check that turns false for good after the next `select`. For example, it captures 4,
  // closing the item makes the counter 5, and 4 === 5 fails.
  const captureView = () => {
    const own = view.current;
    return () => own === view.current;
  };

  // The dependencies must keep their identity between renders, as a new one would run the cleanup
  // and close whatever is open.
  useFocusEffect(
    useCallback(() => {
      // Clears errors from the previous visit.
      setError(undefined);
      // Removes all secrets when the screen loses focus.
      return () => {
        setShown(undefined);
        setEditor(undefined);
        // Besides closing the sheet, this raises the counter, so a reveal that is still under way
        // can't open its dialog on a screen that has lost focus.
        select();
      };
    }, [setError, select]),
  );

  // Also hides a revealed secret in the background. The editor stays open, since the user may be
  // copying a new password from another app.
  useEffect(() => subscribeAppState(() => isAppInForeground() || setShown(undefined)), []);
  const hasSecret = Boolean(shown || editor);
  // The cleanup lifts the block that `openInPrivate` has set, once neither the dialog nor the
  // editor is open or when the screen unmounts.
  useEffect(() => (hasSecret ? allowPictures : undefined), [hasSecret]);

  /** Blocks screenshots, and then shows a secret, unless the user has closed its item meanwhile. */
  const openInPrivate = async (open: () => void, isWanted = captureView()) => {
    // The block must be in place before `open` renders anything. If nothing opens after the wait,
    // `hasSecret` doesn't change and no effect would lift the block, so the other branch does. The
    // check has to come before `open`, since `openEditor` raises the counter itself.
    await keepOutOfPictures();
    if (isWanted() && isAppInForeground()) open();
    else allowPictures();
  };
  const runFor = (item: BotSecretMetadata, ...[task, ...titles]: Parameters<typeof run>) =>
    run(
      () => {
        // Recorded inside the task, so the name changes only when `run` calls it. Otherwise an
        // error could be shown for an item whose action never began.
        setActedOn(item.name);
        return task();
      },
      ...titles,
    );
  const reveal = (item: BotSecretMetadata, use: (revealed: VaultRevealed) => void) => {
    // Captured before the request and used for every later wait. If the item is closed during the
    // request or the confirmation, the secret is dropped, and so is a late error.
    const isWanted = captureView();
    const task = async () => {
      try {
        const read = () => vault.reveal(item.name);
        const revealed = await withIdentityConfirmation(read, isWanted);
        await openInPrivate(() => use(revealed), isWanted);
      } catch (failure) {
        // Canceling the confirmation isn't an error.
        if (isWanted() && !isIdentityConfirmationRequired(failure)) throw failure;
      }
    };
    return runFor(item, task, t('Could not show the item'), NO_ALERT);
  };
  const openEditor = (request: EditorRequest) => {
    select();
    setEditor(request);
  };
  const edit = (item: BotSecretMetadata) => {
    const readable = readableItem(item);
    const kind = editableKind(item);
    if (!readable || !kind || busy) return;
    const open = (revealed?: VaultRevealed) => openEditor({ kind, item: readable, revealed });
    // Logins and cards need their secrets in the form, so they are revealed first. Other kinds
    // open without `revealed`, but still with pictures blocked.
    if (kind === 'login' || kind === 'card') void reveal(item, open);
    else void runFor(item, () => openInPrivate(open));
  };
  const remove = async (item: BotSecretMetadata) => {
    const isSure = await confirmInAlert({
      title: t('Remove {name}?', { name: vaultItemTitle(item) }),
      confirm: t('Remove'),
      destructive: true,
    });
    if (!isSure) return;
    const task = async () => {
      await vault.remove(item.name);
      // Reads the selection at the end of the request, so an item that the user has opened
      // meanwhile stays open. If the removal fails, this isn't reached and the sheet remains to
      // show the error.
      setSelectedName((open) => (open === item.name ? undefined : open));
    };
    await runFor(item, task, t('Could not remove the item'));
  };

  // While the sheet of an item is open, the sheet shows its error.
  const itemError = selected && selected.name === actedOn ? error : undefined;
  // An action's error hides a load error. Once the sheet is closed, `itemError` is undefined and
  // the same error moves to the page.
  const failure = (itemError ? undefined : error) ?? loadError;
  const retry = () => {
    setError(undefined);
    return vault.reload();
  };
  return (
    <>
      <SettingsPage>
        {failure &&
          (items ? (
            <FormError>{failure}</FormError>
          ) : (
            <LoadFailure message={failure} onRetry={retry} />
          ))}
        {!items && !failure && <ActivityIndicator />}
        {items && (
          <ItemList
            items={items}
            busy={busy}
            onNew={(kind) => void run(() => openInPrivate(() => openEditor({ kind })))}
            onSelect={({ name }) => select(name)}
            onEdit={edit}
            onRemove={(item) => void remove(item)}
          />
        )}
      </SettingsPage>
      {selected && (
        <VaultItemSheet
          item={selected}
          billingTitle={contacts.find(({ key }) => key === selected.preview?.card?.billing)?.label}
          busy={busy}
          error={itemError}
          onClose={() => select()}
          onShow={() =>
            void reveal(selected, (revealed) =>
              setShown({ title: vaultItemTitle(selected), revealed }),
            )
          }
          onEdit={() => edit(selected)}
          onRemove={() => void remove(selected)}
        />
      )}
      {editor && (
        <VaultItemEditor
          {...editor}
          contacts={contacts}
          namesInUse={items?.map(({ name }) => name)}
          onClose={() => setEditor(undefined)}
          onSave={(save) => {
            setError(undefined);
            // The flag is true when the editor was opened without an item. A failed save rejects
            // the promise that the editor gets and doesn't set `error`.
            return vault.save(save, !editor.item);
          }}
        />
      )}
      {shown && <RevealedDialog {...shown} onClose={() => setShown(undefined)} />}
      {identityDialog}
    </>
  );
}
