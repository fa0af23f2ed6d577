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

// Header options for what native headers do by default and those of the browser don't: padding for
// the buttons, and no overlap with a long title.
export const leadingHeaderEdge = { headerLeftContainerStyle: { paddingStart: 16 } };
export const trailingHeaderEdge = {
  headerTitleContainerStyle: { flexShrink: 1 },
  headerRightContainerStyle: { flexBasis: 'auto', paddingEnd: 16 },
} as const;

type Action = [label: string, onPress: () => void, disabled?: boolean];

/** Header options with a text button in place of the back arrow. */
export const cancelHeaderOptions = (...[label, onPress, disabled = false]: Action) => ({
  ...leadingHeaderEdge,
  headerBackVisible: false,
  headerLeft: () => (
    <HeaderTextButton label={label} onPress={onPress} disabled={disabled} edge="leading" />
  ),
});

export const backHeaderOptions = cancelHeaderOptions;

/** Header options with a trailing button to finish or continue. */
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
    /** The padding extends the press feedback beyond the label, which is aligned with the edge. */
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
