/*
 * Renders a pressable label for one version and, on press, lists the given versions in an action
 * sheet. The parent owns the selection: a choice only goes out through `onSelect`, and the label
 * changes once new props arrive.
 */
import { typeScale } from '@wemblix/client/appearance';
import { formatActivityRelativeTime } from '@wemblix/client/text';
import type { ArtifactVersion } from '@wemblix/schema/artifacts';
import { StyleSheet, Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { presentMessageActionSheet } from '../ui/actionSheet';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { useNow } from '../ui/useNow';

/**
 * `shown` fills the label and `selectedId` marks the row in the menu. They are separate props, so
 * the label has a version even while `selectedId` is undefined.
 */
interface VersionPillProps {
  shown: Pick<ArtifactVersion, 'version' | 'createdAt'>;
  versions: readonly ArtifactVersion[];
  selectedId: string | undefined;
  onSelect: (id: string) => void;
}

/** Shows the current version, and opens a menu of all versions. */
export function VersionPill({ shown, versions, selectedId, onSelect }: VersionPillProps) {
  const { t } = useI18n();
  const now = useNow();
  const { appearance, native } = useTheme();
  const styles = useThemedStyles(createStyles);
  // Shared by the label and the menu rows, so that a version reads the same in both.
  const versionText = ({ version, createdAt }: VersionPillProps['shown']) =>
    `v${version} (${formatActivityRelativeTime(createdAt, { now, t })})`;
  // `selected` is an index into `actions`, which holds because both follow the order of
  // `versions`. It is -1 if `selectedId` is undefined or not in the list.
  const pickVersion = () =>
    presentMessageActionSheet({
      title: t('Versions'),
      cancel: t('Cancel'),
      more: t('More'),
      colorScheme: appearance,
      selected: versions.findIndex(({ id }) => id === selectedId),
      actions: versions.map((version) => ({
        text: versionText(version),
        onPress: () => onSelect(version.id),
      })),
    });
  return (
    <Touchable role="button" onPress={pickVersion} hitSlop={8} style={styles.pill}>
      <Text style={styles.label}>{versionText(shown)}</Text>
      <NativeSymbol android="chevron-down" size={12} color={native.secondaryLabel} />
    </Touchable>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    pill: {
      alignSelf: 'flex-start',
      minHeight: 32,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      paddingHorizontal: 14,
      borderRadius: 16,
      overflow: 'hidden',
      backgroundColor: native.fill,
    },
    label: { ...typeScale.secondary, color: native.label },
  });
