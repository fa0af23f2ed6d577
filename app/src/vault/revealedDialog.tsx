import { revealedRows } from '@wemblix/client/vault';
import type { VaultRevealed } from '@wemblix/schema/vault';
import { useEffect, useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useResolvedAppearance, useThemedStyles } from '../appearance/theme';
import { copySecret } from '../platform/clipboard';
import { presentMessageActionSheet } from '../ui/actionSheet';
import { Dialog, DialogAction, DialogActions } from '../ui/dialogParts';

interface RevealedDialogProps {
  title: string;
  revealed: VaultRevealed;
  onClose: () => void;
}

/**
 * A secret in the clear, for as long as this is drawn. No alert of the system: the phone keeps the
 * text of an open one, and the queue of alerts can show it later, over another screen.
 */
export function RevealedDialog({ title, revealed, onClose }: RevealedDialogProps) {
  const { t } = useI18n();
  const appearance = useResolvedAppearance();
  const styles = useThemedStyles(createStyles);
  const rows = revealedRows(revealed);
  const copyRow = useCopyOfRow(revealed);

  const copy = () => {
    if ('value' in revealed) return copyQuietly(revealed.value);
    const actions = copyActions(
      rows?.map(({ label }) => t('Copy {label}', { label })) ?? [],
      copyRow,
    );
    const words = { title, cancel: t('Cancel'), more: t('More') };
    presentMessageActionSheet({ actions, ...words, colorScheme: appearance });
  };
  return (
    <Dialog
      title={title}
      onClose={onClose}
      actions={
        <DialogActions>
          <DialogAction label={t('Copy')} disabled={false} onPress={copy} />
          <DialogAction label={t('Done')} disabled={false} onPress={onClose} />
        </DialogActions>
      }
    >
      {'value' in revealed && (
        <Text selectable style={styles.value}>
          {revealed.value}
        </Text>
      )}
      {rows?.map(({ label, value }) => (
        <View key={label}>
          <Text style={styles.label}>{label}</Text>
          <Text selectable style={styles.value}>
            {value}
          </Text>
        </View>
      ))}
    </Dialog>
  );
}

const copyQuietly = (text: string) => void copySecret(text).catch(() => {});

// The action sheet remembers its last actions, long after this dialog is gone. So an action holds no
// value, nor a function that was made where one is at hand: it looks for the value when it is pressed,
// and finds none once the dialog has closed.

const copyActions = (texts: readonly string[], copyRow: (index: number) => void) =>
  texts.map((text, index) => ({ text, onPress: () => copyRow(index) }));

function useCopyOfRow(revealed: VaultRevealed): (index: number) => void {
  const shown = useRef<VaultRevealed>(undefined);
  useEffect(() => {
    shown.current = revealed;
    return () => {
      shown.current = undefined;
    };
  }, [revealed]);
  return copierOf(shown);
}

const copierOf = (shown: { current: VaultRevealed | undefined }) => (index: number) => {
  const row = shown.current && revealedRows(shown.current)?.[index];
  if (row) copyQuietly(row.value);
};

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    label: { fontSize: 13, color: native.secondaryLabel },
    value: { fontSize: 17, color: native.label },
  });
