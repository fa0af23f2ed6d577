/*
 * Provides the two kinds of button shown with run errors: a native button for the step that helps
 * to solve the problem, and a link-coloured text for lesser ones such as details or copying. Both
 * take the same label and handler.
 */
import { typeScale } from '@wemblix/client/appearance';
import { StyleSheet, Text } from 'react-native';

import { useTextScale } from '../appearance/systemTextScale';
import { useTheme } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

export interface ErrorAction {
  label: string;
  onPress: () => void;
}

/**
 * The comparison is strict: a text scale of 1.3 leaves `fill` false, and 1.31 sets it.
 */
export const RunErrorAction = (action: ErrorAction) => (
  <NativeActionButton {...action} fill={useTextScale() > 1.3} />
);

/** A text button. `expanded` is set for buttons that toggle a section. */
export function RunErrorTextAction(props: ErrorAction & { expanded?: boolean }) {
  // False and undefined differ here: false draws a forward chevron and reports a collapsed
  // section, while undefined draws no chevron at all.
  const { label, onPress, expanded } = props;
  const { link } = useTheme().tokens;
  return (
    <Touchable
      role="button"
      aria-expanded={expanded}
      hitSlop={10}
      onPress={onPress}
      style={styles.textAction}
    >
      <Text style={[typeScale.secondary, { color: link }]}>{label}</Text>
      {expanded !== undefined && (
        <NativeSymbol
          android={expanded ? 'chevron-down' : 'chevron-forward'}
          size={14}
          color={link}
        />
      )}
    </Touchable>
  );
}

const styles = StyleSheet.create({
  textAction: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 4,
    paddingVertical: 4,
  },
});
