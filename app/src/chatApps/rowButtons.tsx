import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert } from '../platform/alerts';
import type { ActionProminence } from '../ui/actionButton';
import { RowButton } from '../ui/rowButton';

/** Buttons below the text of a row, since external names may need the entire width. */
export const RowButtons = ({ children }: { children: ReactNode }) => (
  <View style={styles.buttons}>{children}</View>
);

interface SubjectButtonProps {
  label: string;
  /** Part of the accessibility label, to distinguish it from the same button in other rows. */
  subject: string;
  prominence?: ActionProminence;
  disabled: boolean;
  onPress: () => void;
}

export const SubjectButton = ({ subject, ...button }: SubjectButtonProps) => (
  <RowButton {...button} accessibilityLabel={`${button.label}, ${subject}`} />
);

interface EndButtonProps extends SubjectButtonProps {
  /** Defaults to "Disconnect …?". */
  question?: string;
}

/** Ends a connection after a confirmation, since the app can't restore it. */
export function EndButton({ question, onPress, ...button }: EndButtonProps) {
  const { t } = useI18n();
  const { label: confirm, subject: name } = button;
  const title = question ?? t('Disconnect {name}?', { name });
  const ask = async () => {
    if (await confirmInAlert({ title, confirm, destructive: true })) onPress();
  };
  return <SubjectButton {...button} onPress={() => void ask()} />;
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
});
