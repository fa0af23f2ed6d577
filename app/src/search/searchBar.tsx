/*
 * Draws the search field with its close and clear buttons. The parent owns the query: each
 * keystroke goes out through its setter and comes back as the field's value. The component itself
 * only handles focus, including a delayed opening of the keyboard after it has been mounted.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { GlassIconButton } from '../ui/glass';
import { openKeyboard } from '../ui/openKeyboard';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

/** Limit of the server. */
const MAX_QUERY_LENGTH = 200;
/** Android opens no keyboard during the screen transition. */
const KEYBOARD_MS = 350;

interface SearchBarProps {
  query: string;
  setQuery: (query: string) => void;
  /** False once the user has selected a result or closed the search. */
  isIdle: () => boolean;
  onClose: () => void;
}

export function SearchBar({ query, setQuery, isIdle, onClose }: SearchBarProps) {
  const { t } = useI18n();
  const { appearance, native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const field = useRef<TextInput>(null);
  // Holds the function from the first render, so the effect below can run once without listing it
  // as a dependency. Functions passed in later renders are ignored, so the first one must read the
  // current state whenever it is called.
  const isStillIdle = useRef(isIdle);
  useEffect(() => {
    // The field already has autoFocus; this only brings up the keyboard once the transition is
    // over. The check happens when the timer fires, not when it starts: if the user picks a result
    // after 200 ms, the keyboard stays closed at 350 ms.
    const timer = setTimeout(() => {
      if (isStillIdle.current()) openKeyboard(field.current);
    }, KEYBOARD_MS);
    // Leaving the screen earlier cancels the timer, so nothing is opened for an unmounted field.
    return () => clearTimeout(timer);
  }, []);

  return (
    <View style={styles.bar}>
      <GlassIconButton
        android="close"
        accessibilityLabel={t('Close')}
        size={44}
        iconSize={22}
        color={native.label}
        fallbackStyle={styles.close}
        onPress={onClose}
      />
      <View style={styles.pill}>
        <NativeSymbol android="search" size={18} color={native.secondaryLabel} />
        <TextInput
          ref={field}
          accessibilityLabel={t('Search')}
          placeholder={t('Search')}
          placeholderTextColor={native.secondaryLabel}
          maxLength={MAX_QUERY_LENGTH}
          autoFocus
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="search"
          keyboardAppearance={appearance}
          value={query}
          onChangeText={setQuery}
          style={styles.field}
        />
        {query !== '' && (
          <Touchable
            role="button"
            accessibilityLabel={t('Clear')}
            hitSlop={8}
            onPress={() => {
              setQuery('');
              // Pressing the button may take the focus from the field. Setting it again lets the
              // user type the next query right away.
              field.current?.focus();
            }}
          >
            <NativeSymbol android="close-circle" size={18} color={native.tertiaryLabel} />
          </Touchable>
        )}
      </View>
    </View>
  );
}

/**
 * The pill is at least as high as the close button, 44, and its radius is half of that, which
 * makes the ends round. As this is a minimum height, larger text can still stretch it.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    bar: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 16 },
    close: { backgroundColor: native.fill },
    pill: {
      flex: 1,
      minHeight: 44,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      paddingHorizontal: 14,
      borderRadius: 22,
      backgroundColor: native.fill,
    },
    field: {
      flex: 1,
      minWidth: 0,
      alignSelf: 'stretch',
      paddingVertical: 8,
      fontSize: 16,
      color: native.label,
      // Removes the browser's focus outline.
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
  });
