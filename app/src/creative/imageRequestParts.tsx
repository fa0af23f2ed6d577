import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { createContext, type ReactNode, useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton, type NativeActionButtonProps } from '../ui/actionButton';

/** Accessibility actions of the message, which each button in the card has to repeat. */
export const MessageMenuContext = createContext<
  Pick<NativeActionButtonProps, 'accessibilityActions' | 'onAccessibilityAction'>
>({});

export const CardButton = (props: NativeActionButtonProps) => (
  <NativeActionButton
    {...useContext(MessageMenuContext)}
    {...props}
    style={[styles.button, props.style]}
  />
);

export const Choice = (props: NativeActionButtonProps & { selected: boolean }) => (
  <CardButton
    fill
    size="compact"
    // The space between two choices is divided.
    hitSlop={3}
    icon={props.selected ? { android: 'checkmark' } : undefined}
    {...props}
    style={[styles.choice, props.style]}
  />
);

export function Section({ caption, children }: { caption: string; children: ReactNode }) {
  const styles = useImageCardStyles();
  return (
    <View style={styles.section}>
      <Text style={styles.quiet}>{caption}</Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ button: { maxWidth: '100%' }, choice: { minHeight: 40 } });

export const useImageCardStyles = () => useThemedStyles(createStyles);

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    card: { gap: 12 },
    section: { gap: 6 },
    row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    /** Has room for both the cost and the missing choice, so that the buttons below don't move. */
    status: {
      minHeight: typeScale.secondary.lineHeight + typeScale.caption.lineHeight,
      justifyContent: 'flex-end',
    },
    /** The missing consent takes two lines. */
    consentStatus: { minHeight: typeScale.secondary.lineHeight + 2 * typeScale.caption.lineHeight },
    text: { ...typeScale.secondary, color: tokens.foreground },
    quiet: { ...typeScale.caption, color: tokens.mutedForeground },
    strong: {
      ...typeScale.secondary,
      fontWeight: fontWeight.semibold,
      color: tokens.foreground,
    },
  });
