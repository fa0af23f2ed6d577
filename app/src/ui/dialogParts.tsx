/*
 * Supplies a dialog and the pieces callers put into it. `Dialog` fills a `DialogFrame` with its
 * title and children, which scroll together, and puts `actions` in a footer outside the scrolling
 * area, so the buttons stay in view. Fields and errors belong in the children, buttons in
 * `actions`. Colors come from the theme through `createStyles`, while `dialogStyles` holds plain
 * layout.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { type ReactNode, useId } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';

import { type Theme, useMobileTokens, useThemedStyles } from '../appearance/theme';
import { AlertText } from './alertText';
import { DialogFrame, useDialogFocus } from './dialogFrame';
import { Touchable } from './touchable';

// Parts of the dialogs with input fields.

interface DialogProps {
  title: string;
  onClose: () => void;
  children: ReactNode;
  /** Rendered below the scrolling children, for texts of any length. */
  actions?: ReactNode;
}

/**
 * The title is used twice, as the dialog's accessible name and as its visible heading. `onClose`
 * runs for a press on the backdrop as well as for a close request of the overlay. Without
 * `actions` there is no footer, and so no empty padding.
 */
export function Dialog({ title, onClose, children, actions }: DialogProps) {
  const tokens = useMobileTokens();
  return (
    <DialogFrame
      label={title}
      backdrop={tokens.overlay}
      radius={28}
      contentStyle={dialogStyles.content}
      onClose={onClose}
      closesOutside
      footer={actions && <View style={dialogStyles.footer}>{actions}</View>}
    >
      <DialogTitle>{title}</DialogTitle>
      {children}
    </DialogFrame>
  );
}

function DialogTitle({ children }: { children: string }) {
  const styles = useThemedStyles(createStyles);
  return (
    <Text role="heading" style={styles.title}>
      {children}
    </Text>
  );
}

/**
 * `style` is left out because the field sets its own after the spread. Other props pass through
 * and override the defaults that stand before the spread, such as `returnKeyType`.
 */
interface DialogFieldProps extends Omit<TextInputProps, 'style'> {
  label: string;
  hasError: boolean;
}

/**
 * Takes the focus once the surrounding dialog is visible, so two fields in one dialog would both
 * ask for it. It has to be among the dialog's children: the footer lies outside the context that
 * reports visibility, and a field there would get no focus.
 */
export function DialogField({ label, hasError, ...input }: DialogFieldProps) {
  const tokens = useMobileTokens();
  const styles = useThemedStyles(createStyles);
  // Unique per field, so a label names its own input even when several are mounted.
  const labelId = useId();
  // Without an error the second style is `false`, which React Native skips; with one, it replaces
  // just the border color.
  return (
    <View style={[styles.field, hasError && { borderColor: tokens.destructive }]}>
      <Text nativeID={labelId} style={styles.label}>
        {label}
      </Text>
      <TextInput
        ref={useDialogFocus()}
        // Android ignores `accessibilityLabel` once the field has a text.
        aria-labelledby={labelId}
        returnKeyType="done"
        blurOnSubmit={false}
        {...input}
        style={styles.input}
      />
    </View>
  );
}

/**
 * Render it only while there is an error, since its appearance is what gets announced.
 */
export function DialogError({ children }: { children: string }) {
  const styles = useThemedStyles(createStyles);
  return <AlertText style={styles.error}>{children}</AlertText>;
}

/**
 * Goes into the `actions` of `Dialog`. Buttons that don't fit side by side wrap onto further
 * lines.
 */
export const DialogActions = ({ children }: { children: ReactNode }) => (
  <View style={dialogStyles.actions}>{children}</View>
);

interface DialogActionProps {
  label: string;
  disabled: boolean;
  destructive?: boolean;
  onPress: () => void;
}

/**
 * Calls `onPress` without the press event, so a handler with an optional parameter doesn't receive
 * it by accident. A disabled destructive action keeps its color and only fades, because `disabled`
 * changes nothing but the opacity.
 */
export function DialogAction({ label, disabled, destructive, onPress }: DialogActionProps) {
  const tokens = useMobileTokens();
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable role="button" disabled={disabled} onPress={() => onPress()} style={styles.action}>
      <Text
        style={[
          styles.actionLabel,
          destructive && { color: tokens.destructive },
          disabled && styles.disabled,
        ]}
      >
        {label}
      </Text>
    </Touchable>
  );
}

/**
 * The footer has no top padding, because the content above already ends with 24.
 */
const dialogStyles = StyleSheet.create({
  content: { padding: 24, gap: 16 },
  footer: { paddingHorizontal: 24, paddingBottom: 24 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 8 },
});

/**
 * The field's box draws the border around label and input, so the input's own outline has width 0;
 * browsers would otherwise add a focus ring inside the box. An action's radius of 24 is half its
 * minimum height of 48, which rounds its ends fully, and `overflow` clips its contents to that
 * shape.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    title: { fontSize: 24, lineHeight: 32, color: tokens.foreground },
    field: {
      borderWidth: 1,
      borderRadius: 4,
      borderColor: tokens.mutedForeground,
      paddingHorizontal: 16,
      paddingTop: 8,
    },
    label: { fontSize: 12, color: tokens.mutedForeground },
    input: {
      minHeight: 40,
      paddingHorizontal: 0,
      paddingVertical: 8,
      fontSize: 16,
      color: tokens.foreground,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
    error: { fontSize: 12, color: tokens.destructive },
    action: {
      minHeight: 48,
      paddingHorizontal: 12,
      borderRadius: 24,
      overflow: 'hidden',
      justifyContent: 'center',
    },
    actionLabel: { fontSize: 14, fontWeight: fontWeight.semibold, color: tokens.primary },
    disabled: { opacity: 0.38 },
  });
