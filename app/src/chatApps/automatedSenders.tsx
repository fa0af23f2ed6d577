/*
 * Shows a choice of mode for each automated sender, and an hours field below those whose updates
 * are grouped. The component keeps no state: the policies and the typed hours come from the
 * parent, and changes go back to it through the callbacks. A new mode is handed over as a whole
 * policies object, but hours are handed over as the raw text, which is not parsed or checked here.
 */
import {
  AUTOMATED_SENDER_MODES,
  DEFAULT_ROLLUP_HOURS,
  senderPolicy,
  withSenderMode,
} from '@wemblix/client/chatApps';
import type { t as translate } from '@wemblix/i18n';
import type {
  AutomatedSender,
  AutomatedSenderPolicies,
  AutomatedSenderPolicyMode,
} from '@wemblix/schema/spaces';
import { StyleSheet, Text, TextInput } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { ChoiceRow } from '../ui/menuRows';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

/**
 * The record type requires a label for each mode, so a mode added to the schema doesn't compile
 * until it has one here.
 */
const modeLabels = (t: typeof translate): Record<AutomatedSenderPolicyMode, string> => ({
  ignore: t('Ignore'),
  rollup: t('Group updates'),
  action: t('Always act'),
  user: t('Treat like a person'),
});

interface AutomatedSendersProps {
  senders: readonly AutomatedSender[];
  policies: AutomatedSenderPolicies;
  /** The hours as typed, by sender ID. */
  typedHours: ReadonlyMap<string, string>;
  disabled: boolean;
  /**
   * Receives the policies of all senders, not only the changed one.
   */
  onChange: (policies: AutomatedSenderPolicies) => void;
  onTypeHours: (senderId: string, typed: string) => void;
}

/** Selects how the bot handles automated messages. */
export function AutomatedSenders(props: AutomatedSendersProps) {
  const { senders, policies, typedHours, disabled, onChange, onTypeHours } = props;
  const { t } = useI18n();
  const labels = modeLabels(t);
  const choices = AUTOMATED_SENDER_MODES.map((key) => ({ key, label: labels[key] }));
  return (
    <SettingsGroup label={t('Automated senders')}>
      {senders.flatMap((sender) => {
        // The default applies only if the policy has no hours of its own.
        const { mode, rollupHours = DEFAULT_ROLLUP_HOURS } = senderPolicy(policies, sender);
        const rows = [
          <ChoiceRow
            key={sender.id}
            label={sender.name}
            choices={choices}
            value={mode}
            shown={labels[mode]}
            disabled={disabled}
            onChange={(chosen) => onChange(withSenderMode(policies, sender, chosen))}
          />,
        ];
        // Both rows end up in one flat list, so the hours row needs a key that differs from the
        // sender's ID. Typed text takes precedence over the saved hours, even if it is empty;
        // otherwise the saved number would reappear as soon as the user clears the field.
        if (mode === 'rollup')
          rows.push(
            <HoursRow
              key={`${sender.id} hours`}
              label={t('{sender} rollup hours', { sender: sender.name })}
              value={typedHours.get(sender.id) ?? String(rollupHours)}
              disabled={disabled}
              onChange={(typed) => onTypeHours(sender.id, typed)}
            />,
          );
        return rows;
      })}
    </SettingsGroup>
  );
}

interface HoursRowProps {
  /**
   * Read by screen readers. The visible title is the same for every sender and would not tell the
   * fields apart.
   */
  label: string;
  value: string;
  disabled: boolean;
  onChange: (typed: string) => void;
}

/**
 * The row reads like "Every 6 hours", with the number in the field. The number pad only suggests
 * digits: pasted text can contain other characters and reaches `onChange` unchanged.
 */
function HoursRow({ label, value, disabled, onChange }: HoursRowProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  return (
    <SettingsRow
      title={t('Every')}
      trailing={
        <>
          <TextInput
            accessibilityLabel={label}
            keyboardType="number-pad"
            selectTextOnFocus
            editable={!disabled}
            value={value}
            onChangeText={onChange}
            style={styles.field}
          />
          <Text style={styles.unit}>{t('hours')}</Text>
        </>
      }
    />
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    field: {
      width: 64,
      minHeight: 36,
      paddingVertical: 4,
      paddingHorizontal: 8,
      borderRadius: 8,
      fontSize: 17,
      textAlign: 'center',
      color: native.label,
      backgroundColor: native.page,
    },
    unit: { fontSize: 17, color: native.secondaryLabel },
  });
