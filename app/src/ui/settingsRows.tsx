import { Children, isValidElement, type ReactNode, type Ref } from 'react';
import { Text, TextInput, type TextInputProps, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useStackedSettings } from '../appearance/textScale';
import { useTheme, useThemedStyles } from '../appearance/theme';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { NativeActionButton } from './actionButton';
import { AlertText } from './alertText';
import { useTask } from './busyAction';
import { useRowsInSteps } from './rowsInSteps';
import { createSettingsStyles } from './settingsStyles';
import { NativeSymbol } from './symbol';
import { Touchable, type TouchableProps } from './touchable';

/** Heading of a card. */
export function SettingsLabel({ id, children }: { id?: string; children: ReactNode }) {
  const styles = useThemedStyles(createSettingsStyles);
  const stacked = useStackedSettings();
  return (
    <Text nativeID={id} role="heading" style={[styles.groupLabel, stacked && styles.stackedLabel]}>
      {children}
    </Text>
  );
}

/** Explanation below a card. */
export function SettingsFooter({ children }: { children: ReactNode }) {
  const styles = useThemedStyles(createSettingsStyles);
  const stacked = useStackedSettings();
  return <Text style={[styles.footer, stacked && styles.stackedLabel]}>{children}</Text>;
}

interface SettingsGroupProps {
  label?: string;
  /** For the `aria-labelledby` of a field. */
  labelId?: string;
  accessibilityLabel?: string;
  footer?: ReactNode;
  /** Shown below the card. */
  error?: string;
  children: ReactNode;
}

/** A card of rows. Renders nothing without rows. */
export function SettingsGroup(props: SettingsGroupProps) {
  const { label, labelId, accessibilityLabel, footer, error, children } = props;
  const styles = useThemedStyles(createSettingsStyles);
  const stacked = useStackedSettings();
  const rows = Children.toArray(children).filter((child) => isValidElement(child));
  const renderedRows = useRowsInSteps(rows);
  if (rows.length === 0) return null;
  return (
    <View
      role={accessibilityLabel ? 'group' : undefined}
      aria-label={accessibilityLabel}
      // TalkBack would read the name before the heading.
      importantForAccessibility={label ? 'no' : 'auto'}
      style={styles.group}
    >
      {label && <SettingsLabel id={labelId}>{label}</SettingsLabel>}
      <View style={styles.card}>
        {renderedRows.map((row, index) => (
          <RenderBoundary key={row.key} record={row} operation="row.render">
            {index > 0 && <View style={[styles.separator, stacked && styles.stackedSeparator]} />}
            {row}
          </RenderBoundary>
        ))}
      </View>
      {footer && <SettingsFooter>{footer}</SettingsFooter>}
      {error && (
        <View style={styles.groupError}>
          <FormError>{error}</FormError>
        </View>
      )}
    </View>
  );
}

export interface SettingsRowProps extends Omit<TouchableProps, 'children' | 'style' | 'ripple'> {
  title: string;
  detail?: string;
  /** Maximum number of lines of the detail; unlimited by default. */
  detailLines?: number;
  value?: string;
  /** "right" if the row opens a screen, "down" if its content is expanded below. */
  chevron?: 'right' | 'down';
  prominent?: boolean;
  destructive?: boolean;
  tinted?: boolean;
  /** Only changes the opacity: the row remains pressable. */
  dimmed?: boolean;
  leading?: ReactNode;
  trailing?: ReactNode;
  /** A small symbol, which stays at the end of the row with large text. */
  mark?: ReactNode;
  /** Rendered below the title and the detail, at their full width. */
  below?: ReactNode;
}

export function SettingsRow({
  title,
  detail,
  detailLines,
  value,
  chevron,
  prominent,
  destructive,
  tinted,
  dimmed,
  leading,
  trailing,
  mark,
  below,
  ...row
}: SettingsRowProps) {
  const styles = useThemedStyles(createSettingsStyles);
  const stacked = useStackedSettings();

  const end = (
    <>
      {value !== undefined && (
        <Text
          numberOfLines={stacked ? undefined : 1}
          style={[styles.value, !stacked && styles.inlineValue]}
        >
          {value}
        </Text>
      )}
      {stacked && trailing ? <View style={styles.stackedTrailing}>{trailing}</View> : trailing}
    </>
  );
  const content = (
    <>
      {leading}
      <View style={[styles.titleColumn, value !== undefined && styles.titleBesideValue]}>
        <Text
          style={[
            styles.title,
            prominent && styles.prominentTitle,
            tinted && styles.tintedTitle,
            destructive && styles.destructiveTitle,
          ]}
        >
          {title}
        </Text>
        {detail && (
          <Text numberOfLines={detailLines} style={styles.detail}>
            {detail}
          </Text>
        )}
        {below && <View style={styles.below}>{below}</View>}
        {stacked && end}
      </View>
      {!stacked && end}
      {mark}
      {chevron && <Chevron expanded={chevron === 'down'} />}
    </>
  );

  const style = [styles.row, stacked && styles.stackedRow, dimmed && styles.dimmed];
  if (row.onPress)
    return (
      <Touchable role="button" {...row} style={style}>
        {content}
      </Touchable>
    );
  return (
    <View {...row} style={style}>
      {content}
    </View>
  );
}

export interface SettingsInputRowProps extends Omit<TextInputProps, 'style'> {
  ref?: Ref<TextInput>;
  leading?: ReactNode;
  trailing?: ReactNode;
}

/** A row with a text field. */
export function SettingsInputRow({ leading, trailing, ...input }: SettingsInputRowProps) {
  const { native } = useTheme();
  const styles = useThemedStyles(createSettingsStyles);
  const stacked = useStackedSettings();
  const row = [styles.row, stacked && styles.stackedRow];
  const isAlone = !leading && !trailing;
  const field = (
    <TextInput
      placeholderTextColor={native.tertiaryLabel}
      {...input}
      style={[isAlone ? row : styles.field, styles.title, styles.input]}
    />
  );
  if (isAlone) return field;
  return (
    <View style={[row, styles.inputRow]}>
      {leading}
      {field}
      {trailing}
    </View>
  );
}

/** Marks the selected choice. Hidden from screen readers, since the row has its own state. */
export function Checkmark() {
  const { native } = useTheme();
  return <NativeSymbol android="checkmark" size={16} color={native.label} />;
}

export function Chevron({ expanded = false }: { expanded?: boolean }) {
  const { native } = useTheme();
  const android = expanded ? 'chevron-down' : 'chevron-forward';
  return <NativeSymbol android={android} size={14} color={native.tertiaryLabel} />;
}

interface LoadFailureProps {
  message: string;
  /** Further taps are ignored until the returned promise settles: each would restart the request. */
  onRetry: () => Promise<unknown>;
}

/** Shown instead of data that could not be loaded. */
export function LoadFailure({ message, onRetry }: LoadFailureProps) {
  const { t } = useI18n();
  const { busy, run } = useTask();
  return (
    <View style={{ gap: 8 }}>
      <FormError>{message}</FormError>
      <NativeActionButton
        label={t('Retry')}
        prominence="secondary"
        fill={false}
        busy={busy}
        onPress={() => void run(onRetry)}
      />
    </View>
  );
}

/** An error, which screen readers announce when it appears. */
export function FormError({ children }: { children: string }) {
  const { tokens } = useTheme();
  return <AlertText style={{ fontSize: 14, color: tokens.destructive }}>{children}</AlertText>;
}
