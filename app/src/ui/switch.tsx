/*
 * Provides a settings row that acts as a switch, and a progress bar. Both controls are built by
 * `withMaterialViews` from view names, a loader for the Material component and a plain component.
 * `SettingsRow` handles the press and carries the role and state, while the switch at its end
 * takes no touches and is hidden from screen readers. The value stays with the caller.
 */
import { StyleSheet, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';
import { withMaterialViews } from './nativeView';
import { PlainSwitch } from './plainSwitch';
import { SettingsRow } from './settingsRows';

/**
 * The import inside the function keeps `materialSwitch` from loading until the loader is called.
 */
export const NativeSwitch = withMaterialViews(
  ['HostView', 'SwitchView'],
  async () => (await import('./materialSwitch')).MaterialSwitch,
  PlainSwitch,
);

/** A display-only switch for a row that is itself the switch. */
export const SwitchMark = ({ value, disabled }: { value: boolean; disabled?: boolean }) => (
  <View aria-hidden style={styles.mark}>
    <NativeSwitch tabIndex={-1} value={value} disabled={disabled} onValueChange={() => {}} />
  </View>
);

interface SettingsSwitchProps {
  label: string;
  accessibilityLabel?: string;
  /** Distinguishes several switches with the same label for screen readers. */
  of?: string;
  detail?: string;
  value: boolean;
  disabled?: boolean;
  /**
   * Gets the opposite of the current `value`. The row shows the change only once the caller passes
   * the new value back.
   */
  onChange: (value: boolean) => void;
}

/** A settings row with a switch. */
export function SettingsSwitch(props: SettingsSwitchProps) {
  const { label, accessibilityLabel = label, detail, value, disabled, onChange } = props;
  return (
    <SettingsRow
      title={label}
      detail={detail}
      role="switch"
      aria-checked={value}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={detail}
      aria-valuetext={props.of}
      disabled={disabled}
      onPress={() => onChange(!value)}
      trailing={<SwitchMark value={value} disabled={disabled} />}
    />
  );
}

/** Progress from 0 to 1. Hidden from screen readers: the row around it contains the value as text. */
export function NativeProgress({ value }: { value: number }) {
  // Keeps the bar within its track: 1.2 becomes 1 and -0.1 becomes 0.
  return <ProgressBar value={Math.min(1, Math.max(0, value))} />;
}

/**
 * Fills the track by a whole percentage, so 0.456 gives a width of 46%. Relies on `NativeProgress`
 * to limit the value first.
 */
function PlainProgress({ value }: { value: number }) {
  const tokens = useMobileTokens();
  return (
    <View aria-hidden style={[styles.track, { backgroundColor: tokens.secondary }]}>
      <View
        style={[
          styles.bar,
          { backgroundColor: tokens.primary, width: `${Math.round(value * 100)}%` },
        ]}
      />
    </View>
  );
}

/**
 * `NativeProgress` above can use this constant because it reads it only when rendering, after the
 * module has been evaluated.
 */
const ProgressBar = withMaterialViews(
  ['HostView', 'LinearProgressIndicatorView'],
  async () => (await import('./materialProgress')).MaterialProgress,
  PlainProgress,
);

const styles = StyleSheet.create({
  mark: { pointerEvents: 'none' },
  track: { alignSelf: 'stretch', height: 4, borderRadius: 2, overflow: 'hidden' },
  bar: { height: 4, borderRadius: 2 },
});
