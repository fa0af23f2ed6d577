import { errorText } from '@wemblix/client/server';
import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import {
  billingChoices,
  type ReadableVaultItem,
  readableItem,
  vaultItemTitle,
} from '@wemblix/client/vault';
import { isIdentityConfirmationRequired } from '@wemblix/schema/account';
import {
  type BotSecretMetadata,
  type VaultKind,
  type VaultRevealed,
  vaultKind,
} from '@wemblix/schema/vault';
import { useFocusEffect, useLocalSearchParams, useNavigation } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert } from '../platform/alerts';
import { isAppInForeground, subscribeAppState } from '../platform/appForeground';
import { allowPictures, keepOutOfPictures } from '../platform/screenPrivacy';
import { SettingsPage } from '../settings/settingsPage';
import { useBusyAction } from '../ui/busyAction';
import { FormError, LoadFailure } from '../ui/settingsRows';
import { useIdentityConfirmation } from './identityDialog';
import { VaultItemEditor } from './itemEditor';
import { ItemList } from './itemList';
import { VaultItemSheet } from './itemSheet';
import { RevealedDialog } from './revealedDialog';
import { useVault } from './vaultState';

interface EditorRequest {
  kind: VaultKind;
  item?: ReadableVaultItem;
  revealed?: VaultRevealed;
}

/** The secrets of the account, or of the space that the route names. */
export function VaultScreen() {
  const { spaceId } = useLocalSearchParams();
  const target = settingsTarget(spaceId);
  // A link changes the space under an open screen, which would save in one what was opened in the other.
  return <Vault key={target.scope === 'space' ? target.spaceId : ''} target={target} />;
}

function Vault({ target }: { target: SettingsTarget }) {
  const { t } = useI18n();
  const navigation = useNavigation();
  const vault = useVault(target);
  const { items, loadError } = vault;
  const { busy, error, setError, run } = useBusyAction();
  const { withIdentityConfirmation, identityDialog } = useIdentityConfirmation();
  const [selectedName, setSelectedName] = useState<string>();
  const [editor, setEditor] = useState<EditorRequest>();
  const [shown, setShown] = useState<{ title: string; revealed: VaultRevealed }>();
  const selected = items?.find(({ name }) => name === selectedName);
  const contacts = billingChoices(items ?? []);

  useFocusEffect(
    useCallback(() => {
      // What went wrong before the screen was left is over.
      setError(undefined);
      // No secret stays behind on a screen that was left.
      return () => {
        setShown(undefined);
        setEditor(undefined);
        setSelectedName(undefined);
      };
    }, [setError]),
  );

  // Nor on one that the phone keeps open behind other apps. What is being edited stays: people fetch a
  // new password from there.
  useEffect(() => subscribeAppState(() => isAppInForeground() || setShown(undefined)), []);
  const hasSecret = Boolean(shown || editor);
  useEffect(() => (hasSecret ? allowPictures : undefined), [hasSecret]);

  /** Opens what shows a secret, unless nobody is there any more to see it. */
  const openInPrivate = async (open: () => void) => {
    await keepOutOfPictures();
    if (navigation.isFocused() && isAppInForeground()) open();
    else allowPictures();
  };
  const reveal = (item: BotSecretMetadata, use: (revealed: VaultRevealed) => void) =>
    run(async () => {
      try {
        const revealed = await withIdentityConfirmation(() => vault.reveal(item.name));
        await openInPrivate(() => use(revealed));
      } catch (failure) {
        // Whoever gives up the confirmation knows that nothing was shown.
        if (!isIdentityConfirmationRequired(failure))
          throw new Error(errorText(failure, t('Could not show the item')));
      }
    });
  const openEditor = (request: EditorRequest) => {
    setSelectedName(undefined);
    setEditor(request);
  };
  const edit = (item: BotSecretMetadata) => {
    const readable = readableItem(item);
    if (!readable || busy) return;
    const kind = vaultKind(readable.auth.type);
    const open = (revealed?: VaultRevealed) => openEditor({ kind, item: readable, revealed });
    if (kind === 'login' || kind === 'card') void reveal(item, open);
    else void run(() => openInPrivate(open));
  };
  const remove = async (item: BotSecretMetadata) => {
    const isSure = await confirmInAlert({
      title: t('Remove {name}?', { name: vaultItemTitle(item) }),
      confirm: t('Remove'),
      destructive: true,
    });
    if (!isSure) return;
    await run(async () => {
      await vault.remove(item.name);
      setSelectedName(undefined);
    }, t('Could not remove the item'));
  };

  // Over the list lies the sheet of the selected item, and shows it in its place.
  const failure = (selected ? undefined : error) ?? loadError;
  const retry = () => {
    setError(undefined);
    void vault.reload();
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
            onSelect={({ name }) => setSelectedName(name)}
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
          error={error}
          onClose={() => setSelectedName(undefined)}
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
            return vault.save(save, !editor.item);
          }}
        />
      )}
      {shown && <RevealedDialog {...shown} onClose={() => setShown(undefined)} />}
      {identityDialog}
    </>
  );
}
