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
 * Shows a secret in plain text while mounted. A native alert isn't suitable: Android saves the text
 * of an open one, and the queue of alerts can show it later, over another screen.
 */
export function RevealedDialog({ title, revealed, onClose }: RevealedDialogProps) {
  const { t } = useI18n();
  const appearance = useResolvedAppearance();
  const styles = useThemedStyles(createStyles);
  const rows = revealedRows(revealed);
  const copyRow = useCopyRow(revealed);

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

// The action sheet keeps its last actions after this dialog has unmounted. So neither an action nor
// its closure may contain a value: an action reads it from a ref, which is cleared on unmount.

const copyActions = (texts: readonly string[], copyRow: (index: number) => void) =>
  texts.map((text, index) => ({ text, onPress: () => copyRow(index) }));

function useCopyRow(revealed: VaultRevealed): (index: number) => void {
  const shown = useRef<VaultRevealed>(undefined);
  useEffect(() => {
    shown.current = revealed;
    return () => {
      shown.current = undefined;
    };
  }, [revealed]);
  return createCopyRow(shown);
}

const createCopyRow = (shown: { current: VaultRevealed | undefined }) => (index: number) => {
  const row = shown.current && revealedRows(shown.current)?.[index];
  if (row) copyQuietly(row.value);
};

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    label: { fontSize: 13, color: native.secondaryLabel },
    value: { fontSize: 17, color: native.label },
  });
