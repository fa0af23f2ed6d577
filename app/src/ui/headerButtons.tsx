import { fontWeight } from '@wemblix/client/appearance';
import { StyleSheet, Text } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';
import { HEADER_TITLE_MAX_FONT_SCALE } from './glass';
import { Touchable } from './touchable';

interface HeaderTextButtonProps {
  label: string;
  onPress: () => void;
  disabled?: boolean;
  emphasis?: boolean;
  /** The side of the header on which it stands. */
  edge: 'leading' | 'trailing';
}

export function HeaderTextButton(props: HeaderTextButtonProps) {
  const { label, onPress, disabled, emphasis, edge } = props;
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable
      role="button"
      disabled={disabled}
      onPress={() => void onPress()}
      hitSlop={8}
      style={[styles.button, styles[edge], disabled && styles.disabled]}
    >
      <Text
        numberOfLines={1}
        maxFontSizeMultiplier={HEADER_TITLE_MAX_FONT_SCALE}
        style={[styles.label, emphasis && styles.emphasis]}
      >
        {label}
      </Text>
    </Touchable>
  );
}

// Header options: what a phone's header does by itself and a browser's does not. It keeps its buttons
// off the window's edge, and a long title off the buttons.
export const leadingHeaderEdge = { headerLeftContainerStyle: { paddingStart: 16 } };
export const trailingHeaderEdge = {
  headerTitleContainerStyle: { flexShrink: 1 },
  headerRightContainerStyle: { flexBasis: 'auto', paddingEnd: 16 },
} as const;

type Action = [label: string, onPress: () => void, disabled?: boolean];

/** Header options: a word in the place of the back arrow. */
export const cancelHeaderOptions = (...[label, onPress, disabled = false]: Action) => ({
  ...leadingHeaderEdge,
  headerBackVisible: false,
  headerLeft: () => (
    <HeaderTextButton label={label} onPress={onPress} disabled={disabled} edge="leading" />
  ),
});

/** The same, for going back a step. */
export const backHeaderOptions = cancelHeaderOptions;

/** Header options: the word that finishes or goes on. */
export const trailingHeaderOptions = (...[label, onPress, disabled = false]: Action) => ({
  ...trailingHeaderEdge,
  headerRight: () => (
    <HeaderTextButton
      label={label}
      onPress={onPress}
      disabled={disabled}
      edge="trailing"
      emphasis
    />
  ),
});

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    /** Its press feedback reaches a little beyond its label, which stands at the edge itself. */
    button: {
      paddingVertical: 8,
      paddingHorizontal: 12,
      borderRadius: 10,
      overflow: 'hidden',
      justifyContent: 'center',
    },
    leading: { marginStart: -12, marginEnd: 8 },
    trailing: { marginStart: 8, marginEnd: -12 },
    disabled: { opacity: 0.4 },
    label: { fontSize: 17, fontWeight: fontWeight.regular, color: native.label },
    emphasis: { fontWeight: fontWeight.semibold },
  });
