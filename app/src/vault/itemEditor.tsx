/*
 * Keeps what the user types for one vault item in a draft and turns it into a request. Each render
 * derives from the draft whether it can be saved. A save first empties the secrets in the draft
 * and only then sends the request, so after a failure the sheet stays open and typed secrets must
 * be entered again. Cancelling and a successful save both end in `close`, which comes from the
 * hook that also knows the inputs and how to clear the secrets.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { redactSecrets } from '@wemblix/client/monitoring';
import { errorStatus, errorText } from '@wemblix/client/server';
import {
  type BillingChoice,
  draftProblem,
  draftSave,
  draftSecrets,
  draftValue,
  emptyDraft,
  itemDraft,
  type LoginDraftField,
  type ReadableVaultItem,
  secretsAreBack,
  typedSecrets,
  type VaultDraft,
  type VaultSave,
  variableName,
  vaultItemTitle,
  vaultKindLabel,
  withoutSecrets,
} from '@wemblix/client/vault';
import { dateLocaleForUi, type t as translate } from '@wemblix/i18n';
import {
  BOT_SECRET_VALUE_MAX_LENGTH,
  commandVariableName,
  type VaultKind,
  type VaultRevealed,
} from '@wemblix/schema/vault';
import { useState } from 'react';
import { Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';
import { leadsToNextField } from '../ui/formField';
import { PageSheet } from '../ui/pageSheet';
import { SettingsFooter, SettingsGroup } from '../ui/settingsRows';
import { FieldRow } from './fieldRow';
import { KindFields } from './kindFields';
import { createSecretInputs, useSecretSheetClose } from './secretSheetClose';

// The server rejects longer texts, and the secrets would then have to be typed again.
const TITLE_MAX_LENGTH = 80;
/**
 * Like the title's limit, this is applied by the field itself, so a longer text can't be typed.
 */
const NOTE_MAX_LENGTH = 200;

interface VaultItemEditorProps {
  kind: VaultKind;
  /** Omitted for a new item. */
  item?: ReadableVaultItem;
  revealed?: VaultRevealed;
  /** True if the item answers a bot's question. It then has no title and no note. */
  ask?: boolean;
  title?: string;
  contacts?: readonly BillingChoice[];
  /** Names of the other secrets. */
  namesInUse?: readonly string[];
  /** Called once, after all secrets have been removed from the sheet. */
  onClose: () => void;
  onSave: (save: VaultSave) => Promise<unknown>;
}

/** Sheet that creates or edits an item of the vault. */
export function VaultItemEditor(props: VaultItemEditorProps) {
  const { kind, item, ask, contacts = [], namesInUse, onClose, onSave } = props;
  const { t } = useI18n();
  const { tokens } = useTheme();
  // The props fill the draft only on the first render. If `item` or `revealed` changes later, the
  // user's input is not overwritten.
  const [draft, setDraft] = useState(() => initialDraft(props, t));
  /** The stored secret, until this sheet sends another one. */
  const [openedSecret, setOpenedSecret] = useState(() => item && draftValue(kind, draft));
  /** The fields whose secrets the last save has cleared. */
  const [clearedFields, setClearedFields] = useState<string[]>([]);
  // Created once for each sheet, because the fields and the closing hook must work with the same
  // object.
  const [inputs] = useState(createSecretInputs);
  const { busy: saving, error, run } = useBusyAction();
  const clearSecrets = () => setDraft(withoutSecrets);
  const { close, closing, endEditing } = useSecretSheetClose(inputs, clearSecrets, onClose);

  const isEditable = !saving && !closing;
  // The request that Save would send, or undefined if there is none. If a failed save has cleared
  // a typed password, `clearedFields` names it, and Save stays disabled until the field is filled
  // again. Otherwise the emptied field could pass for a change by the user.
  const ready = secretsAreBack(clearedFields, draft)
    ? draftSave(kind, draft, item, namesInUse)
    : undefined;
  // The fields call this on submit too, so it can't rely on the button being disabled.
  const save = () => {
    if (!ready || !isEditable) return;
    // An unchanged secret is left out of the request. Once a different one has been sent,
    // `openedSecret` is undefined for good: if `old` was opened and saving `new` fails, going back
    // to `old` sends it, since the server may already hold `new`.
    const { value, ...others } = ready;
    // Another device may have changed the secret since it was opened.
    const isSameSecret = value === openedSecret;
    if (!isSameSecret) setOpenedSecret(undefined);
    // Kept for `send`, which needs the secrets to redact an error after the draft has lost them.
    const secrets = draftSecrets(draft);
    setClearedFields(typedSecrets(draft));
    clearSecrets();
    const send = async () => {
      try {
        await onSave(isSameSecret ? others : ready);
      } catch (failure) {
        // A fixed text, so nothing from the failure reaches the screen.
        if (ask) throw new Error(t('Could not send answer'));
        const text = errorText(failure, t('Could not save'));
        // The server's error message may contain a secret.
        const isServerError = errorStatus(failure) !== undefined;
        // Only a failure with a status is redacted. One without, such as a lost connection, keeps
        // its text.
        throw new Error(isServerError ? redactSecrets(text, secrets) : text);
      }
      // Reached only if `onSave` has resolved. After a failure, the sheet stays open and shows the
      // error.
      close();
    };
    void run(send, ask ? t('Could not send answer') : t('Could not save'));
  };
  // The sheet can ask to close even while the Cancel button is disabled. During a save this is
  // ignored, as its error would have no place to appear.
  const cancel = () => {
    if (!saving) close();
  };
  // Merges into the latest draft, not the rendered one, so two changes before the next render are
  // both kept.
  const change = (update: (draft: VaultDraft) => Partial<VaultDraft>) =>
    setDraft((current) => ({ ...current, ...update(current) }));

  // Save stays prominent while `saving`, because clearing the secrets may leave `ready` undefined
  // in the meantime.
  return (
    <PageSheet
      grouped
      onRequestClose={cancel}
      leading={
        <NativeActionButton
          label={t('Cancel')}
          prominence="plain"
          disabled={saving}
          onPress={cancel}
        />
      }
      trailing={
        <NativeActionButton
          label={t('Save')}
          prominence={ready || saving ? 'primary' : 'plain'}
          fill={false}
          disabled={!ready || closing}
          busy={saving}
          onPress={save}
        />
      }
      contentStyle={{ gap: 24 }}
      error={error}
    >
      <Text
        role="heading"
        numberOfLines={2}
        style={{ fontSize: 28, fontWeight: fontWeight.semibold, color: tokens.foreground }}
      >
        {props.title ?? (item ? vaultItemTitle(item) : vaultKindLabel(kind))}
      </Text>
      <KindFields
        kind={kind}
        draft={draft}
        onChange={change}
        item={item}
        ask={ask}
        contacts={contacts}
        editable={isEditable}
        inputs={inputs}
        onEndEditing={endEditing}
        onSubmit={save}
      />
      <DraftProblem kind={kind} draft={draft} item={item} namesInUse={namesInUse} />
      {!ask && (
        <SettingsGroup>
          <FieldRow
            {...leadsToNextField}
            label={kind === 'contact' ? t('Label') : t('Title')}
            placeholder={kind === 'contact' ? t('Home') : item?.title}
            autoCapitalize="sentences"
            maxLength={TITLE_MAX_LENGTH}
            editable={isEditable}
            value={draft.title}
            onChangeText={(title) => change(() => ({ title }))}
          />
          <FieldRow
            label={t('When to use')}
            autoCapitalize="sentences"
            maxLength={NOTE_MAX_LENGTH}
            editable={isEditable}
            value={draft.note}
            onChangeText={(note) => change(() => ({ note }))}
          />
        </SettingsGroup>
      )}
    </PageSheet>
  );
}

/**
 * Builds the first draft. A new item starts from the two login fields alone, an existing one also
 * from its metadata and the revealed secret.
 */
function initialDraft(
  { item, revealed, contacts = [] }: VaultItemEditorProps,
  t: typeof translate,
): VaultDraft {
  // The username comes from the preview, so it is filled in even if the secret has not been
  // revealed. The password starts empty.
  const fields: LoginDraftField[] = [
    { id: 0, label: t('Username'), value: item?.preview?.username ?? '', hidden: false },
    { id: 1, label: t('Password'), value: '', hidden: true },
  ];
  if (!item) return emptyDraft(fields);
  const draft = itemDraft(item, fields, revealed);
  // The contact may no longer exist.
  return contacts.some(({ key }) => key === draft.billing) ? draft : { ...draft, billing: '' };
}

type DraftProblemProps = Pick<VaultItemEditorProps, 'kind' | 'item' | 'namesInUse'> & {
  draft: VaultDraft;
};

function DraftProblem({ kind, draft, item, namesInUse }: DraftProblemProps) {
  const { t, locale } = useI18n();
  // Gets the same arguments as `draftSave`, so the explanation refers to the draft that Save would
  // use.
  const problem = draftProblem(kind, draft, item, namesInUse);
  if (!problem) return null;
  const variable = `$${commandVariableName(variableName(draft))}`;
  // Grouped as the user's language does it: 10000 would read 10,000 in US English.
  const limit = new Intl.NumberFormat(dateLocaleForUi(locale)).format(BOT_SECRET_VALUE_MAX_LENGTH);
  // The keys are the possible results of `draftProblem`. A new kind of problem needs a text here.
  const texts = {
    invalid: t('Use letters, numbers and _, starting with a letter.'),
    reserved: t('{variable} is reserved. Choose another name.', { variable }),
    header: 'Invalid custom headers',
    long: t('{name} (over {limit})', { name: t('Value'), limit }),
  };
  return <SettingsFooter>{texts[problem]}</SettingsFooter>;
}
