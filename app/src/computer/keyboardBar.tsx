/*
 * Captures typing through a nearly invisible text field and shows a row of keys that phone
 * keyboards lack. Field events and key taps all go into one keyboard input object, which emits
 * commands to the parent and also holds the Ctrl state. The field is uncontrolled, so that object
 * keeps the text this component reads back. Much of the remaining logic decides when the field may
 * hold focus, since focus is what keeps the phone's keyboard open.
 */
import { typeScale } from '@wemblix/client/appearance';
import {
  type ComputerKeyName,
  createKeyboardInput,
  type KeyboardCommand,
} from '@wemblix/client/computer';
import type { t as translate } from '@wemblix/i18n';
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';
import { useKeyboardState } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { type Theme, useResolvedAppearance, useTheme, useThemedStyles } from '../appearance/theme';
import { openKeyboard } from '../ui/openKeyboard';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

/**
 * The label is drawn on the key, the name is sent to the computer and doubles as the React key,
 * and the last entry is read by screen readers.
 */
type Key = [label: string, name: ComputerKeyName, says: string];

/**
 * Functions rather than constants, so the spoken names follow the current language on each render.
 */
const keysBeforeControl = (t: typeof translate): Key[] => [
  ['Esc', 'Escape', t('Escape')],
  ['Tab', 'Tab', t('Tab')],
];
const keysAfterControl = (t: typeof translate): Key[] => [
  ['←', 'ArrowLeft', t('Left')],
  ['↓', 'ArrowDown', t('Down')],
  ['↑', 'ArrowUp', t('Up')],
  ['→', 'ArrowRight', t('Right')],
];

/**
 * While `active` is false, the keyboard is hidden and its toggle is disabled.
 */
interface ComputerKeyboardBarProps {
  active: boolean;
  onCommand: (command: KeyboardCommand) => void;
}

/** Sends input of the phone's keyboard to the remote desktop, with buttons for missing keys. */
export function ComputerKeyboardBar({ active, onCommand }: ComputerKeyboardBarProps) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  const appearance = useResolvedAppearance();
  const { bottom } = useSafeAreaInsets();
  const isKeyboardUp = useKeyboardState(({ isVisible }) => isVisible);
  const field = useRef<TextInput>(null);
  /**
   * Refocuses the field when a tap on the page has blurred it, until the user hides the keyboard.
   * A hardware keyboard can't be hidden, so the field then always gets its focus back.
   */
  const keepsFocus = useRef(false);
  const [isFocused, setFocused] = useState(false);
  // The back button hides the keyboard without blurring the field.
  const isTyping = isFocused && isKeyboardUp;

  // The input object is created once but must call the newest `onCommand`. It goes through this
  // ref, which the effect below updates after each render.
  const send = useRef(onCommand);
  // The lazy initializer runs on the first render only. A new object on a later render would lose
  // the text and the held Ctrl key.
  const [input] = useState(() => createKeyboardInput((command) => send.current(command)));
  const isControl = useSyncExternalStore(input.control.subscribe, input.control.getSnapshot);
  useEffect(() => {
    send.current = onCommand;
  });

  const hideKeyboard = useEffectEvent(() => {
    // Must be cleared before the blur, or `onBlur` would focus the field again at once.
    keepsFocus.current = false;
    field.current?.blur();
  });
  useEffect(() => {
    input.setActive(active);
    if (!active) hideKeyboard();
  }, [input, active]);
  // The cleanup runs whenever the keyboard's visibility changes, and on unmount. Hiding the
  // keyboard with the back button therefore clears the flag, and the next blur is left alone.
  useEffect(() => {
    if (isKeyboardUp) keepsFocus.current = true;
    return () => {
      keepsFocus.current = false;
    };
  }, [isKeyboardUp]);

  const toggleKeyboard = () => {
    // Set before the focus changes, because `onBlur` reads it. If the back button hid the
    // keyboard, the field is still focused but `isTyping` is false, so this branch opens the
    // keyboard again.
    keepsFocus.current = !isTyping;
    if (isTyping) field.current?.blur();
    else openKeyboard(field.current);
  };
  const key = ([label, name, says]: Key) => (
    <BarKey key={name} label={label} says={says} onPress={() => input.pressKey(name)} />
  );

  // With the keyboard down the bar reaches the bottom edge and pads for the inset: an inset of 34
  // gives 34, and an inset of 0 gives 8. With the keyboard up, 8 is enough.
  return (
    <View style={[styles.bar, { paddingBottom: isKeyboardUp ? 8 : Math.max(8, bottom) }]}>
      {/* Uncontrolled: setting `value` would interrupt the composition of an input method. */}
      <TextInput
        ref={field}
        accessibilityLabel={t('Computer keyboard')}
        autoCapitalize="none"
        autoCorrect={false}
        spellCheck={false}
        autoComplete="off"
        importantForAutofill="no"
        // In landscape, Android would show an empty editor instead of the computer.
        disableFullscreenUI
        // Android's default limit is 5,000 characters, and this field is never cleared.
        maxLength={1_000_000}
        keyboardAppearance={appearance}
        submitBehavior="submit"
        onChangeText={(text) => input.changeText(text)}
        onKeyPress={({ nativeEvent }) => {
          // Backspace in an empty field changes no text, so `onChangeText` alone would miss it.
          if (nativeEvent.key === 'Backspace') input.pressBackspace();
        }}
        onSubmitEditing={() => input.pressKey('Return')}
        onSelectionChange={({ nativeEvent: { selection } }) => {
          const end = input.text().length;
          // Keeps the caret at the end, so new text is always appended. With "abc" in the field, a
          // selection of 1 to 1 moves to 3 to 3. That new selection passes the check, so the
          // correction doesn't trigger itself again.
          if (selection.start < end || selection.end < end) field.current?.setSelection(end, end);
        }}
        onFocus={() => setFocused(true)}
        onBlur={() => {
          setFocused(false);
          // Takes the focus back after a blur that the user didn't ask for, such as a tap on the
          // desktop.
          if (keepsFocus.current) field.current?.focus();
        }}
        style={styles.field}
      />
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="always"
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.keys}
      >
        <Touchable
          role="button"
          accessibilityLabel={isTyping ? t('Hide keyboard') : t('Show keyboard')}
          disabled={!active}
          onPress={toggleKeyboard}
          style={styles.key}
        >
          <NativeSymbol
            android={isTyping ? 'chevron-down' : 'keypad-outline'}
            size={20}
            color={tokens.foreground}
          />
        </Touchable>
        {keysBeforeControl(t).map(key)}
        <BarKey
          label="Ctrl"
          says={t('Control')}
          selected={isControl}
          onPress={() => input.control.update((held) => !held)}
        />
        {keysAfterControl(t).map(key)}
      </ScrollView>
    </View>
  );
}

/**
 * Only Ctrl passes `selected`, because it stays held until it is tapped again or the input object
 * releases it. For the other keys it is undefined, so they aren't announced as selectable.
 */
interface BarKeyProps {
  label: string;
  says: string;
  selected?: boolean;
  onPress: () => void;
}

function BarKey({ label, says, selected, onPress }: BarKeyProps) {
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable
      role="button"
      accessibilityLabel={says}
      aria-selected={selected}
      onPress={onPress}
      style={[styles.key, selected && styles.selectedKey]}
    >
      <Text maxFontSizeMultiplier={1.3} style={[styles.label, selected && styles.selectedLabel]}>
        {label}
      </Text>
    </Touchable>
  );
}

/**
 * The field must stay mounted and focusable to receive input, so it is shrunk to one point and
 * made almost transparent instead of being removed. Its absolute position keeps it from taking
 * space in the bar.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    bar: {
      paddingTop: 8,
      borderTopWidth: StyleSheet.hairlineWidth,
      borderTopColor: tokens.border,
      backgroundColor: tokens.background,
    },
    field: {
      position: 'absolute',
      left: 0,
      bottom: 0,
      width: 1,
      height: 1,
      padding: 0,
      opacity: 0.01,
    },
    keys: { flexGrow: 1, justifyContent: 'center', gap: 6, paddingHorizontal: 8 },
    key: {
      minWidth: 42,
      height: 44,
      paddingHorizontal: 8,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 10,
      overflow: 'hidden',
      backgroundColor: tokens.accent,
    },
    selectedKey: { backgroundColor: tokens.primary },
    label: { ...typeScale.secondary, color: tokens.foreground },
    selectedLabel: { color: tokens.primaryForeground },
  });
