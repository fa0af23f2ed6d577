/*
 * Shows who owns a page as a single settings row, with the owner's picture or, if there is none,
 * an initial.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { accountDisplay } from '@wemblix/client/server';
import type { PageDetail } from '@wemblix/schema/artifacts';
import { Image, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

export function PageOwner({ owner }: Pick<PageDetail, 'owner'>) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // The translated "You" is handed over as a text for the label. Name, initial and picture all
  // come from this one call, so they fit together.
  const { label, initial, image } = accountDisplay(owner, t('You'));
  return (
    <SettingsGroup>
      <SettingsRow
        title={label}
        value={t('Owner')}
        leading={
          image ? (
            <Image source={{ uri: image }} style={styles.picture} />
          ) : (
            <View aria-hidden style={styles.picture}>
              <Text style={styles.initial}>{initial}</Text>
            </View>
          )
        }
      />
    </SettingsGroup>
  );
}

/**
 * `picture` styles both the image and the box around the initial. The radius is half of the 32
 * point side, which makes a circle, and the centering only matters for the initial.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    picture: {
      width: 32,
      height: 32,
      borderRadius: 16,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: tokens.border,
    },
    initial: { fontSize: 15, fontWeight: fontWeight.semibold, color: tokens.foreground },
  });
