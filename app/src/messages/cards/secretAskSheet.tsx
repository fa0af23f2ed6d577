/*
 * Collects a login that a bot asked for, and passes it to onSave with the choice of keeping it in
 * the vault. The typed values live in the sheet's state and are emptied as soon as saving starts,
 * or through the clear function given to the closing hook. Cancelling, a close request of the page
 * and the end of the question share one close function. Saving doesn't close the sheet: it stays
 * until the pending prop becomes false.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { draftValue, emptyDraft, type LoginDraftField } from '@wemblix/client/vault';
import { type LoginFieldInput, loginCardFields } from '@wemblix/schema/vault';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, Text } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import { NativeActionButton } from '../../ui/actionButton';
import { AlertText } from '../../ui/alertText';
import { useBusyAction } from '../../ui/busyAction';
import { PageSheet } from '../../ui/pageSheet';
import { SettingsGroup } from '../../ui/settingsRows';
import { SettingsSwitch } from '../../ui/switch';
import { LoginFieldsEditor } from '../../vault/loginFieldsEditor';
import { createSecretInputs, useSecretSheetClose } from '../../vault/secretSheetClose';

interface SecretAskSheetProps {
  title: string;
  /** Site of the login. */
  destination?: string;
  /** Site of the saved login that will be replaced. */
  replacedSite?: string;
  /** Field labels given by the bot. */
  loginFields?: readonly string[];
  /** The question is unanswered. The sheet closes when this becomes false. */
  pending: boolean;
  /** Called once, after the sheet has cleared all secrets. */
  onClose: () => void;
  /**
   * Gets copies of the typed fields. If it rejects, the sheet stays open with a general error
   * text.
   */
  onSave: (fields: LoginFieldInput[], saveToVault: boolean) => Promise<void>;
}

/** Sheet for a login that a bot asks for. The user can save it, or only send it. */
export function SecretAskSheet(props: SecretAskSheetProps) {
  const { destination, replacedSite, loginFields, pending, onSave } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Built once, with the position as id. Labels that arrive later don't replace these fields, so
  // nothing typed is lost.
  const [fields, setFields] = useState<LoginDraftField[]>(() =>
    loginCardFields(loginFields).map((field, id) => ({ ...field, id })),
  );
  const [saveToVault, setSaveToVault] = useState(true);
  // The state keeps one object for the life of the sheet. The editor, the first focus and the
  // closing hook must all work with the same inputs.
  const [inputs] = useState(createSecretInputs);
  const { busy, error, run } = useBusyAction();
  // Empties the values but keeps the rows and their labels. It works on the current state, so a
  // call from an older render can't bring back old fields.
  const clear = () => setFields((current) => current.map((field) => ({ ...field, value: '' })));
  const { close, closing, endEditing } = useSecretSheetClose(inputs, clear, props.onClose);
  // Lets the effect call the latest close without depending on it. As a dependency, a close
  // function that changes between renders would run the effect again.
  const closeSheet = useEffectEvent(close);
  useEffect(() => {
    // Also runs on mount, so a sheet that opens for an already answered question closes at once.
    if (!pending) closeSheet();
  }, [pending]);

  const isEditable = !busy && !closing;
  // draftValue returns undefined for a login that isn't complete or valid.
  const isValid = draftValue('login', emptyDraft(fields)) !== undefined;
  const save = () => {
    // The editor's onSubmit calls this too, without passing the disabled state of the button, so
    // the same conditions are checked here.
    if (!isValid || !isEditable) return;
    // Leaves out the id, which serves just the editor. clear creates new field objects, so these
    // copies keep what was typed. After a failed save, the inputs are empty and the user has to
    // type the login again.
    const typed = fields.map(({ label, value, hidden }) => ({ label, value, hidden }));
    clear();
    void run(async () => {
      try {
        await onSave(typed, saveToVault);
      } catch {
        // The server's message may contain the rejected secret.
        throw new Error(t('Could not send answer'));
      }
    });
  };

  // The trailing button stays primary while busy, because the emptied fields may no longer be
  // valid. Its label tells the two outcomes apart: "Save" keeps the login, "Continue" only sends
  // it.
  return (
    <PageSheet
      grouped
      onRequestClose={close}
      onShow={() => inputs.focusSoon(0)}
      leading={
        <NativeActionButton
          label={t('Cancel')}
          prominence="plain"
          style={styles.headerButton}
          onPress={close}
        />
      }
      trailing={
        <NativeActionButton
          label={t(saveToVault ? 'Save' : 'Continue')}
          prominence={isValid || busy ? 'primary' : 'plain'}
          fill={false}
          disabled={!isValid || closing}
          busy={busy}
          style={styles.headerButton}
          onPress={save}
        />
      }
      contentStyle={styles.content}
    >
      <Text role="heading" numberOfLines={2} style={styles.title}>
        {props.title}
      </Text>
      {destination && <Text style={styles.destination}>{destination}</Text>}
      {replacedSite && (
        <Text style={styles.replaces}>
          {t('Replaces the login saved for {site}', { site: replacedSite })}
        </Text>
      )}
      <LoginFieldsEditor
        fields={fields}
        onChange={setFields}
        labels={loginFields ?? [t('Username'), t('Password')]}
        editable={isEditable}
        inputs={inputs}
        onEndEditing={endEditing}
        onSubmit={save}
      />
      <SettingsGroup>
        <SettingsSwitch
          label={t('Save to Vault')}
          value={saveToVault}
          disabled={!isEditable}
          onChange={setSaveToVault}
        />
      </SettingsGroup>
      {error && <AlertText style={styles.error}>{error}</AlertText>}
    </PageSheet>
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    headerButton: { alignSelf: 'center' },
    content: { gap: 16 },
    title: { fontSize: 20, fontWeight: fontWeight.semibold, color: tokens.foreground },
    destination: { fontSize: 15, color: tokens.mutedForeground },
    replaces: { fontSize: 13, color: tokens.mutedForeground },
    error: { fontSize: 13, color: tokens.destructive },
  });
