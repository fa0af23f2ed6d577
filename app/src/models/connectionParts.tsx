/*
 * Holds the parts that connection forms are built from: feedback, a disclosure, fields for limits
 * and keys, a save button and a row to disconnect. The fields keep no values of their own but read
 * them from the controller's form and send each change back as an edit. Saving and disconnecting
 * go through the editor, whose busy flag and the state's task decide which label is shown.
 */
import { type ConnectionFeedback, connectionTitle } from '@wemblix/client/models';
import { t as translate } from '@wemblix/i18n';
import { type ReactNode, useState } from 'react';
import { Keyboard, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { confirmInAlert } from '../platform/alerts';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';
import { FormField } from '../ui/formField';
import { keyInput } from '../ui/secretInput';
import { FormError, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import type { ConnectionProps } from './useModelConnection';

interface FeedbackProps extends Pick<ConnectionProps, 'state'> {
  kind: ConnectionFeedback['kind'];
}

/** The result of the last request for this part of the form, which screen readers announce. */
export function Feedback({ kind, state: { feedback } }: FeedbackProps) {
  const { native } = useTheme();
  // The state holds one feedback at a time, marked with its kind. If the kind differs, both values
  // are undefined and nothing renders, so a failed search doesn't show beside the save button. A
  // notice takes precedence over an error.
  const { error, notice } = feedback.kind === kind ? feedback : {};
  if (!notice) return error ? <FormError>{error}</FormError> : null;
  return (
    <AlertText
      role="status"
      aria-live="polite"
      style={{ fontSize: 14, color: native.secondaryLabel }}
    >
      {notice}
    </AlertText>
  );
}

interface DisclosureProps {
  title: string;
  children: ReactNode;
}

/** Row that expands rarely used settings. */
export function Disclosure({ title, children }: DisclosureProps) {
  // Closing unmounts the children, so anything they keep in their own state is lost. Values of the
  // form survive because the controller holds them.
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={{ gap: 16 }}>
      <SettingsGroup>
        <SettingsRow
          title={title}
          chevron={isOpen ? 'down' : 'right'}
          aria-expanded={isOpen}
          onPress={() => setOpen(!isOpen)}
        />
      </SettingsGroup>
      {isOpen && children}
    </View>
  );
}

interface LimitFieldProps {
  title: string;
  value: string;
  maxLength: number;
  busy: boolean;
  onChange: (text: string) => void;
}

/**
 * The value stays text, since a field must also allow an empty or half-typed number. The number
 * pad is only a choice of keyboard and doesn't check the input.
 */
export const LimitField = ({ busy, onChange, ...field }: LimitFieldProps) => (
  <FormField {...field} keyboardType="number-pad" editable={!busy} onChangeText={onChange} />
);

export function OutputLimitField({ controller, state, busy }: ConnectionProps) {
  const { t } = useI18n();
  return (
    <LimitField
      title={t('Maximum output tokens')}
      value={state.form.maxTokens}
      maxLength={10}
      busy={busy}
      onChange={(maxTokens) => controller.edit({ maxTokens })}
    />
  );
}

interface KeyFieldProps extends ConnectionProps {
  title?: string;
  placeholder: string;
}

export function KeyField({ title, placeholder, controller, state, busy }: KeyFieldProps) {
  const { t } = useI18n();
  return (
    <FormField
      {...keyInput}
      title={title}
      accessibilityLabel={t('API key')}
      placeholder={placeholder}
      editable={!busy}
      value={state.form.apiKey}
      onChangeText={(apiKey) => controller.edit({ apiKey })}
    />
  );
}

interface SaveButtonProps extends ConnectionProps {
  label: string;
  prominence?: 'primary' | 'secondary';
  disabled: boolean;
  /**
   * Replaces editor.save if given.
   */
  onPress?: () => unknown;
}

export function SaveButton(props: SaveButtonProps) {
  // The default is taken off the editor and called on its own, so save must work without this.
  const { editor, busy, label, prominence, disabled, onPress = editor.save } = props;
  return (
    <NativeActionButton
      label={label}
      prominence={prominence}
      fill
      disabled={busy || disabled}
      onPress={() => {
        // Runs before the action, so the keyboard is gone when a result or an alert appears.
        Keyboard.dismiss();
        onPress();
      }}
    />
  );
}

/**
 * Uses translate directly, because hooks such as useI18n work only in components and other hooks.
 */
export const confirmDisconnection = (name: string): Promise<boolean> =>
  confirmInAlert({
    title: translate('Disconnect {name}?', { name }),
    message: translate('This removes the connection from every space.'),
    confirm: translate('Disconnect'),
    destructive: true,
  });

/** Shows that the provider is connected, and disconnects it. */
export function ConnectedRow({ controller, state, editor, busy }: ConnectionProps) {
  const { t } = useI18n();
  const disconnect = async () => {
    // A refusal ends here, before the editor becomes busy.
    if (!(await confirmDisconnection(connectionTitle(state)))) return;
    // Leaving waits for the disconnection. If that rejects, leave is skipped and the user stays on
    // the form; the second argument gives run the words for this failure.
    await editor.run(async () => {
      await controller.disconnect();
      return editor.leave();
    }, t('Could not disconnect this provider'));
  };
  // While a save runs, the row is dimmed and disabled but keeps its normal title. Only a running
  // disconnection changes it.
  return (
    <SettingsGroup>
      <SettingsRow title={t('Connected')} />
      <SettingsRow
        title={
          editor.busy && state.task === 'disconnection' ? t('Disconnecting…') : t('Disconnect')
        }
        destructive
        dimmed={busy}
        disabled={busy}
        onPress={() => void disconnect()}
      />
    </SettingsGroup>
  );
}
