/*
 * Shows the desktop in a card without letting the user operate it, or a text while there is
 * nothing to show. The page is taken out of the card while state.isOpen is set, and a text points
 * to the full window instead. An invisible button covers the whole card, so a tap calls onOpen and
 * doesn't reach the page.
 */
import { typeScale } from '@wemblix/client/appearance';
import { type ComputerState, isStarting, type ScreenConnection } from '@wemblix/client/computer';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { Touchable } from '../ui/touchable';
import { ScreenWebView } from './screenWebView';

interface ComputerPreviewProps {
  state: ComputerState;
  connection: ScreenConnection;
  /** Shown until the desktop is available. */
  placeholder: string;
  onOpen: () => void;
}

/** A live preview of the desktop. A tap opens it. */
export function ComputerPreview(props: ComputerPreviewProps) {
  const { state, connection, placeholder, onOpen } = props;
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // While the computer starts, the button is disabled and announces the placeholder, and the
  // spinner appears.
  const disabled = isStarting(state);
  // The key joins the reload count and the address, so a change of either mounts a new web view; a
  // reload from 0 to 1 works even with the same address. The button comes last because later
  // siblings are drawn on top.
  return (
    <View style={styles.card}>
      {state.page && !state.isOpen ? (
        <ScreenWebView
          key={`${state.reloads} ${state.page}`}
          address={state.page}
          connection={connection}
          interactive={false}
        />
      ) : (
        <View style={styles.placeholder}>
          {disabled && <ActivityIndicator color={tokens.mutedForeground} />}
          <Text style={styles.text}>{state.isOpen ? t('Open in full window') : placeholder}</Text>
        </View>
      )}
      <Touchable
        role="button"
        accessibilityLabel={disabled ? placeholder : t('Open computer')}
        aria-busy={disabled}
        disabled={disabled}
        onPress={onOpen}
        style={StyleSheet.absoluteFill}
      />
    </View>
  );
}

const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    card: {
      height: 360,
      minHeight: 220,
      borderRadius: 16,
      overflow: 'hidden',
      backgroundColor: native.groupedCell,
    },
    placeholder: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: 24 },
    text: { ...typeScale.secondary, textAlign: 'center', color: tokens.mutedForeground },
  });
