/*
 * Renders a centred row of links to the legal pages that are passed in, and opens a tapped one
 * outside the app's own screens.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { LegalLink } from '@wemblix/schema/account';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { openExternalAddress } from '../platform/externalAddress';
import { Touchable } from '../ui/touchable';

interface LegalLinksProps {
  /**
   * A `kind` may occur once at most, since it is the React key. Kinds other than 'terms' are
   * labelled as privacy.
   */
  links: readonly LegalLink[];
  style?: StyleProp<ViewStyle>;
}

export function LegalLinks({ links, style }: LegalLinksProps) {
  const { t } = useI18n();
  const { mutedForeground } = useMobileTokens();
  // Without links there is no empty row that would still take up the space of `style`. The hooks
  // must stay above this return.
  if (links.length === 0) return null;
  return (
    <View style={[styles.row, style]}>
      {links.map(({ kind, url }) => (
        <Touchable
          key={kind}
          role="link"
          hitSlop={12}
          onPress={() => openExternalAddress(url).catch(() => {})}
        >
          <Text style={[styles.link, { color: mutedForeground }]}>
            {kind === 'terms' ? t('Terms') : t('Privacy')}
          </Text>
        </Touchable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap: 24 },
  link: { ...typeScale.footnote, textDecorationLine: 'underline' },
});
