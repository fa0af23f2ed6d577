/*
 * Presents one vault item with its kind, its values and the actions on it. The sheet has no state
 * of its own: it derives everything from the metadata it is given and passes presses to the
 * parent's callbacks, except for copying, which it does itself. Pressing a hidden value asks the
 * parent to show the secret, while pressing a visible one copies it. If the metadata can't be
 * read, a text replaces the values, and Remove stays available.
 */
import { fontWeight } from '@wemblix/client/appearance';
import {
  editableKind,
  itemKind,
  readableItem,
  vaultItemRows,
  vaultItemTitle,
  vaultKindLabel,
  vaultKindSymbol,
} from '@wemblix/client/vault';
import type { BotSecretMetadata } from '@wemblix/schema/vault';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { copyText } from '../platform/clipboard';
import { NativeActionButton } from '../ui/actionButton';
import { PageSheet } from '../ui/pageSheet';
import { FormError, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { ValueRow } from './fieldRow';
import { KindTile } from './kindTile';

interface VaultItemSheetProps {
  item: BotSecretMetadata;
  /** Title of the contact with the billing address of a card. */
  billingTitle?: string;
  /**
   * Disables Edit, Remove and the values. Done still works, so the user is never held in the
   * sheet.
   */
  busy: boolean;
  /** Error of the last action. */
  error?: string;
  onClose: () => void;
  /**
   * Called by a hidden row without naming it, so it concerns the item as a whole.
   */
  onShow: () => void;
  onEdit: () => void;
  /**
   * Called directly on the press. The sheet itself asks for no confirmation.
   */
  onRemove: () => void;
}

/** Shows an item. Its secret is only loaded on request. */
export function VaultItemSheet(props: VaultItemSheetProps) {
  const { item, billingTitle, busy, error, onClose, onShow, onEdit, onRemove } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const readable = readableItem(item);
  // Falsy if the item can't be read. The heading then has the `help` symbol and no name of a kind.
  const kind = readable && itemKind(item);
  // The rows use their labels as keys, so `vaultItemRows` must not return a label twice for one
  // item. A failed copy is ignored, which keeps it from becoming an unhandled rejection.
  return (
    <PageSheet
      grouped
      onRequestClose={onClose}
      leading={<NativeActionButton label={t('Done')} prominence="plain" onPress={onClose} />}
      trailing={
        editableKind(item) && (
          <NativeActionButton
            label={t('Edit')}
            prominence="plain"
            disabled={busy}
            onPress={onEdit}
          />
        )
      }
      contentStyle={styles.content}
    >
      <View style={styles.heading}>
        <KindTile android={kind ? vaultKindSymbol(kind) : 'help'} size={56} />
        <View style={styles.titles}>
          <Text role="heading" numberOfLines={2} style={styles.title}>
            {vaultItemTitle(item)}
          </Text>
          {kind && <Text style={styles.kind}>{vaultKindLabel(kind)}</Text>}
        </View>
      </View>
      {error && <FormError>{error}</FormError>}
      {readable ? (
        <SettingsGroup>
          {vaultItemRows(readable, billingTitle).map(({ label, value, hidden }) => (
            <ValueRow
              key={label}
              label={label}
              value={value}
              hint={hidden ? t('Show') : t('Copy')}
              icon={hidden ? 'eye-outline' : 'copy-outline'}
              disabled={busy}
              onPress={hidden ? onShow : () => void copyText(value).catch(() => {})}
            />
          ))}
        </SettingsGroup>
      ) : (
        <Text style={styles.kind}>
          {t("These saved settings can't be read. Remove it and add it again.")}
        </Text>
      )}
      <SettingsGroup>
        <SettingsRow
          title={t('Remove')}
          destructive
          dimmed={busy}
          disabled={busy}
          onPress={onRemove}
        />
      </SettingsGroup>
    </PageSheet>
  );
}

/**
 * `flex: 1` on `titles` limits them to the space beside the symbol, so a long title wraps there.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    content: { gap: 24 },
    heading: { flexDirection: 'row', alignItems: 'center', gap: 16 },
    titles: { flex: 1, gap: 2 },
    title: { fontSize: 24, fontWeight: fontWeight.semibold, color: native.label },
    kind: { fontSize: 15, color: native.secondaryLabel },
  });
