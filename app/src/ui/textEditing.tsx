import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { type ReactNode, useDeferredValue, useState } from 'react';
import {
  type ColorValue,
  StyleSheet,
  Text,
  TextInput,
  type TextInputProps,
  View,
} from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useMobileTokens, useTheme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from './actionButton';
import { DialogFrame, useDialogFocus } from './dialogFrame';
import { Touchable } from './touchable';

interface TextEditOptions {
  /** Title of the dialog and label of its field. */
  title: string;
  maxLength: number;
  /** Restricts the text on each change. */
  limit?: (text: string) => string;
  /** Selected when the dialog opens, so that typing replaces it. */
  defaultText?: string;
}

/** Saves a text. If that fails, the result is or resolves to false. */
type Commit = (text: string) => unknown;

interface RejectedText {
  /** The text before it was edited. */
  saved: string;
  text: string;
}

/**
 * Dialog to edit a text, which may be empty. Render the `dialog` anywhere in the screen and open it
 * with `ask`. After a failed commit, it opens with the rejected text, unless the saved one has changed.
 */
export function useTextEditDialog(options: TextEditOptions): {
  /** `id` distinguishes the texts of a list. */
  ask: (saved: string, commit: Commit, id?: string) => void;
  dialog: ReactNode;
} {
  const [asked, setAsked] = useState<{ saved: string; commit: Commit; id: string }>();
  const [rejections, setRejections] = useState<ReadonlyMap<string, RejectedText>>(new Map());
  const ask = (saved: string, commit: Commit, id = '') => setAsked({ saved, commit, id });
  if (!asked) return { ask, dialog: null };

  const { saved, commit, id } = asked;
  const rejected = rejections.get(id);
  const close = () => {
    setAsked(undefined);
    setRejections((all) => new Map([...all].filter(([key]) => key !== id)));
  };
  return {
    ask,
    dialog: (
      <TextEditDialog
        {...options}
        draft={rejected?.saved === saved ? rejected.text : saved}
        onClose={close}
        onCommit={async (text) => {
          close();
          if ((await commit(text)) === false)
            setRejections((all) => new Map(all).set(id, { saved, text }));
        }}
      />
    ),
  };
}

/**
 * Limits a text while typing, but keeps all spaces up to the first letter that exceeds the limit:
 * otherwise, the next letter would be added to the word before.
 */
function limitTyped(typed: string, limit: (text: string) => string): string {
  const letters = limit(typed).replace(/\s/g, '').length;
  return new RegExp(`^(\\s*\\S){${letters}}\\s*`).exec(typed)?.[0] ?? '';
}

interface TextEditDialogProps extends TextEditOptions {
  draft: string;
  onClose: () => void;
  onCommit: Commit;
}

function TextEditDialog(props: TextEditDialogProps) {
  const { title, maxLength, limit, defaultText, onClose, onCommit } = props;
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const [text, setText] = useState(props.draft);
  const save = () => {
    const value = limit ? limit(text) : text;
    if (limit || value.length <= maxLength) onCommit(value.trim());
  };
  return (
    <DialogFrame
      label={title}
      backdrop={native.fill}
      radius={16}
      contentStyle={styles.dialog}
      onClose={onClose}
    >
      <Text role="heading" style={styles.dialogTitle}>
        {title}
      </Text>
      <DraftField
        accessibilityLabel={title}
        maxLength={maxLength}
        selectTextOnFocus={text === defaultText}
        value={text}
        onChangeText={(typed) => setText(limit ? limitTyped(typed, limit) : typed)}
        onSubmitEditing={save}
      />
      <NativeActionButton label={t('Save')} onPress={save} />
      <NativeActionButton label={t('Cancel')} prominence="plain" fill onPress={onClose} />
    </DialogFrame>
  );
}

function DraftField(props: TextInputProps) {
  const styles = useThemedStyles(createStyles);
  return (
    <TextInput
      ref={useDialogFocus()}
      returnKeyType="done"
      blurOnSubmit={false}
      {...props}
      style={styles.dialogField}
    />
  );
}

interface ProfileEditDialogProps extends Omit<TextEditOptions, 'title'> {
  /** Label of the text and title of the dialog. */
  label: string;
  /** Accessibility label of the button. */
  editLabel: string;
  value: string;
  placeholder?: string;
  large?: boolean;
  onCommit: Commit;
}

/** A text that opens an edit dialog when pressed. */
export function ProfileEditDialog(props: ProfileEditDialogProps) {
  const { label, editLabel, value, placeholder, large, onCommit, ...options } = props;
  const styles = useThemedStyles(createStyles);
  const { ask, dialog } = useTextEditDialog({ title: label, ...options });
  return (
    <>
      <Touchable
        role="button"
        accessibilityLabel={editLabel}
        aria-valuetext={value || placeholder}
        onPress={() => ask(value, onCommit)}
        style={styles.button}
      >
        <Text style={[styles.text, large && styles.largeText, !value && styles.placeholder]}>
          {value || placeholder}
        </Text>
      </Touchable>
      {dialog}
    </>
  );
}

interface GrowingTextInputProps {
  label: string;
  value: string;
  onChangeText: (text: string) => void;
  maxLength?: number;
  placeholder?: string;
  backgroundColor?: ColorValue;
  inset?: number;
  editable?: boolean;
}

/** A multiline field that grows with its text. */
export function GrowingTextInput(props: GrowingTextInputProps) {
  const { label, value, placeholder, backgroundColor, inset = 16 } = props;
  const tokens = useMobileTokens();
  const styles = useThemedStyles(createStyles);
  const text = [styles.growingText, { padding: inset }];
  // Keeps typing responsive: measuring a long text may take longer.
  const measured = useDeferredValue(value);
  return (
    <View style={[styles.growing, { backgroundColor }]}>
      {/* Determines the height of the box, with a spare line: without it, each new line would scroll
      the text until the box has grown. The last character gives that line a height. */}
      <Text aria-hidden style={[text, styles.measure]}>
        {`${measured || placeholder || ''}\n\u200B`}
      </Text>
      <TextInput
        accessibilityLabel={label}
        multiline
        scrollEnabled={false}
        value={value}
        onChangeText={props.onChangeText}
        maxLength={props.maxLength}
        editable={props.editable}
        placeholder={placeholder}
        placeholderTextColor={tokens.mutedForeground}
        style={[StyleSheet.absoluteFill, text]}
      />
    </View>
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    dialog: { padding: 24, gap: 16 },
    dialogTitle: { fontSize: 18, color: tokens.foreground },
    dialogField: {
      minHeight: 48,
      paddingHorizontal: 12,
      borderWidth: 1,
      borderRadius: 12,
      borderColor: tokens.input,
      fontSize: 16,
      color: tokens.foreground,
    },

    button: {
      minHeight: 44,
      maxWidth: '100%',
      paddingHorizontal: 8,
      borderRadius: 12,
      overflow: 'hidden',
      alignItems: 'center',
      justifyContent: 'center',
    },
    text: {
      ...typeScale.caption,
      maxWidth: '100%',
      textAlign: 'center',
      color: tokens.mutedForeground,
    },
    largeText: {
      fontSize: 22,
      lineHeight: 26,
      fontWeight: fontWeight.semibold,
      color: tokens.foreground,
    },
    placeholder: { opacity: 0.6 },

    growing: { borderRadius: 11 },
    growingText: {
      minHeight: 98,
      fontSize: 14,
      lineHeight: 22,
      textAlignVertical: 'top',
      color: tokens.foreground,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
    measure: { opacity: 0 },
  });
