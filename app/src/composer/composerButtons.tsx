/*
 * Renders the controls of the message composer: the attach menu, the chip of a skill, and the
 * buttons to dictate, send, call and stop. They keep no state of the message; props tell them what
 * to show, and presses go back through callbacks. Dictating, sending and calling share one round
 * button, which decides how a disabled or busy action looks. Where a press could hit a button that
 * has just changed its action, the callback runs through a second-tap guard.
 */
import { skillDisplayName } from '@wemblix/client/skills';
import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { createThreadHeaderStyles, GlassIconButton } from '../ui/glass';
import { type MenuAction, MenuView } from '../ui/menu';
import { useSecondTapGuard } from '../ui/secondTap';
import { NativeSymbol, type SymbolName } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

/**
 * The button has no press handler, since the menu around it opens on a press. The menu reports the
 * `id` of the chosen action, which `attachFrom` uses to find the picker.
 */
export function AttachButton(props: {
  actions: readonly MenuAction[];
  attachFrom: (actionId: string) => void;
}) {
  const { t } = useI18n();
  const { composerFill } = useThemedStyles(createThreadHeaderStyles);
  return (
    <MenuView
      actions={[...props.actions]}
      onPressAction={({ nativeEvent }) => props.attachFrom(nativeEvent.event)}
    >
      <GlassIconButton
        android="add"
        accessibilityLabel={t('Attach file')}
        size={44}
        iconSize={18}
        fallbackStyle={composerFill}
      />
    </MenuView>
  );
}

/**
 * A long name is cut to one line and may shrink, so that the remove button stays visible. Its icon
 * is only 12 wide, but `hitSlop` extends the touch area to 8 + 12 + 8 = 28.
 */
export function SkillChip({
  skill,
  onRemove,
}: {
  skill: AgentSkillCatalogEntry;
  onRemove: () => void;
}) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const name = skillDisplayName(skill, t);
  return (
    <View testID="skill-chip" style={[styles.chip, { backgroundColor: tokens.muted }]}>
      <NativeSymbol android="cube-outline" size={13} />
      <Text numberOfLines={1} style={[styles.chipName, { color: tokens.foreground }]}>
        {name}
      </Text>
      <Touchable
        role="button"
        accessibilityLabel={t('Remove skill {name}', { name })}
        hitSlop={8}
        onPress={onRemove}
      >
        <NativeSymbol android="close" size={12} color={tokens.mutedForeground} />
      </Touchable>
    </View>
  );
}

export function DictateButton({ listening, onPress }: { listening: boolean; onPress: () => void }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  // The same button starts and stops dictation, so the guard gets the value that switches between
  // them.
  const unlessSecondTap = useSecondTapGuard(listening);
  return (
    <RoundButton
      symbol={listening ? 'stop' : 'mic-outline'}
      label={listening ? t('Stop dictation') : t('Dictate')}
      selected={listening}
      color={listening ? tokens.destructiveForeground : tokens.foreground}
      fill={listening ? tokens.destructive : tokens.muted}
      onPress={() => unlessSecondTap(onPress)}
    />
  );
}

interface SendOrCallProps {
  /** True if there is nothing to send and the bot can be called. */
  offersCall: boolean;
  /**
   * Shows a spinner instead of the call symbol, and blocks another call meanwhile.
   */
  isCalling: boolean;
  /**
   * Applies to sending only. The call button ignores it.
   */
  disabled: boolean;
  /** True while files of the message are being read. */
  isPreparing: boolean;
  onSend: () => void;
  onCall: () => void;
}

export function SendOrCall(props: SendOrCallProps) {
  const { offersCall, isCalling, disabled, isPreparing, onSend, onCall } = props;
  const { t } = useI18n();
  // Once a message is sent and the input is empty, the call button can appear where the send
  // button was. A quick second tap on "Send" must not start a call, so only `onCall` is guarded.
  const unlessSecondTap = useSecondTapGuard(offersCall);
  return offersCall ? (
    <RoundButton
      symbol="call"
      label={t('Call')}
      busy={isCalling}
      onPress={() => unlessSecondTap(onCall)}
    />
  ) : (
    <RoundButton
      symbol="arrow-up"
      label={t('Send')}
      disabled={disabled}
      busy={isPreparing}
      onPress={onSend}
    />
  );
}

interface RoundButtonProps {
  symbol: SymbolName;
  label: string;
  /**
   * Dims the button, unless it is also busy.
   */
  disabled?: boolean;
  /** True while the action is running, which disables the button. */
  busy?: boolean;
  /** Makes it a toggle button. */
  selected?: boolean;
  /**
   * Colour of the symbol and the spinner. It defaults to the one that belongs on the primary fill,
   * so pass it together with `fill`.
   */
  color?: string;
  fill?: string;
  onPress: () => void;
}

/**
 * The button is 36 by 28, and `hitSlop` extends its touch area to 44 by 44: 4 + 36 + 4 and 8 + 28
 * + 8. With the gap of 8 between buttons, the areas of two neighbours meet but don't overlap. A
 * busy button can't be pressed either, but keeps its full opacity so that the spinner is easy to
 * see.
 */
function RoundButton(props: RoundButtonProps) {
  const { symbol, label, disabled, busy, selected, onPress, ...colors } = props;
  const { tokens } = useTheme();
  const { color = tokens.primaryForeground, fill = tokens.primary } = colors;
  return (
    <Touchable
      role="button"
      accessibilityLabel={label}
      aria-selected={selected}
      // Android keeps the previous state if this is undefined.
      aria-busy={busy ?? false}
      disabled={disabled || busy}
      hitSlop={{ top: 8, bottom: 8, left: 4, right: 4 }}
      onPress={() => onPress()}
      style={[styles.button, { backgroundColor: fill }, disabled && !busy && styles.disabled]}
    >
      {busy ? (
        <ActivityIndicator size={15} color={color} />
      ) : (
        <NativeSymbol android={symbol} size={15} color={color} />
      )}
    </Touchable>
  );
}

/**
 * Stays visible but dimmed while stopping, and can't be pressed again until `isStopping` is false.
 * At 44 by 44 it needs no `hitSlop`.
 */
export function StopButton({ isStopping, onPress }: { isStopping: boolean; onPress: () => void }) {
  const { t } = useI18n();
  const themed = useThemedStyles(createStyles);
  return (
    <Touchable
      role="button"
      accessibilityLabel={t('Stop')}
      disabled={isStopping}
      onPress={() => onPress()}
      style={[themed.stop, isStopping && styles.disabled]}
    >
      <NativeSymbol android="stop" size={15} />
    </Touchable>
  );
}

/**
 * Separate from the styles below because the border depends on the theme. The radius is half the
 * size, which makes a circle.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    stop: {
      width: 44,
      height: 44,
      borderRadius: 22,
      borderWidth: 1,
      borderColor: tokens.glassStroke,
      alignItems: 'center',
      justifyContent: 'center',
      overflow: 'hidden',
    },
  });

/**
 * Independent of the theme: components add colours inline. If the size of `button` changes, its
 * `hitSlop` and the width that `BesideButtons` reserves for each button must change too.
 */
const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: '100%',
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: 999,
  },
  chipName: { flexShrink: 1, fontSize: 13 },
  button: {
    width: 36,
    height: 28,
    marginBottom: 8,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
  },
  disabled: { opacity: 0.5 },
});
