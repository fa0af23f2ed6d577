/*
 * Draws the row of round buttons on the card of the current call. The row keeps no state of its
 * own: what a button shows as selected comes from the snapshot passed in, and a toggle sends the
 * opposite of that value to the call controller. The control for the audio output is the only one
 * that changes its form: depending on the snapshot it is a menu, a plain speaker toggle or
 * nothing.
 */
import type { ColorValue } from 'react-native';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { GlassIconButton } from '../ui/glass';
import { MenuView } from '../ui/menu';
import type { SymbolName } from '../ui/symbol';
import { openVoiceSettings } from '../voice/openVoiceSettings';
import {
  chooseOutput,
  endCall,
  toggleMute,
  toggleSpeaker,
  toggleTranscript,
} from './callController';
import type { CallSessionSnapshot } from './callStore';
import type { CallOutput } from './ongoingCall';

export function CallControls({ call }: { call: CallSessionSnapshot }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const { muted, transcriptOpen } = call;
  return (
    <View style={styles.row}>
      <RoundButton label={t('Settings')} symbol="settings-outline" onPress={openVoiceSettings} />
      <RoundButton
        label={t('Transcript')}
        symbol="chatbox-outline"
        selected={transcriptOpen}
        onPress={() => toggleTranscript(!transcriptOpen)}
      />
      <OutputControl call={call} />
      <RoundButton
        label={muted ? t('Unmute') : t('Mute')}
        symbol={muted ? 'mic-off-outline' : 'mic-outline'}
        selected={muted}
        color={muted ? tokens.mutedForeground : undefined}
        onPress={() => toggleMute(!muted)}
      />
      <RoundButton
        label={t('Hang up')}
        symbol="call-outline"
        color={tokens.destructiveForeground}
        fill={tokens.destructiveFill}
        onPress={endCall}
      />
    </View>
  );
}

interface RoundButtonProps {
  label: string;
  symbol: SymbolName;
  selected?: boolean;
  /**
   * Replaces the theme's normal foreground color for the symbol.
   */
  color?: ColorValue;
  /**
   * Used for both the border and the background, so a filled button has no visible outline.
   * Without it, the two take separate glass colors from the theme.
   */
  fill?: ColorValue;
  /** If missing, the parent handles presses. */
  onPress?: () => void;
}

function RoundButton({ label, symbol, selected = false, color, fill, onPress }: RoundButtonProps) {
  const { tokens } = useTheme();
  return (
    <GlassIconButton
      android={symbol}
      accessibilityLabel={label}
      size={44}
      iconSize={20}
      color={color ?? tokens.foreground}
      selected={selected}
      onPress={onPress}
      fallbackStyle={{
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: fill ?? tokens.glassStroke,
        backgroundColor: fill ?? tokens.glassFill,
      }}
    />
  );
}

/** Selects where the bot is heard, if there is a choice. */
function OutputControl({ call }: { call: CallSessionSnapshot }) {
  const { t } = useI18n();
  const { speaker, computerAvailable, onComputer } = call;
  // `onComputer` is checked as well, so the menu stays while the bot is heard on the computer,
  // even if `computerAvailable` is no longer true. Otherwise the user would have no control here
  // to bring the sound back to the phone.
  if (computerAvailable || onComputer) return <OutputMenu call={call} />;
  // Compare with undefined, not for truthiness: false means the earpiece is in use, and the button
  // is then needed to turn the speaker on.
  if (speaker === undefined) return null;
  return (
    <RoundButton
      label={t('Speaker')}
      symbol="volume-high-outline"
      selected={speaker}
      onPress={() => toggleSpeaker(!speaker)}
    />
  );
}

function OutputMenu({ call: { speaker, onComputer } }: { call: CallSessionSnapshot }) {
  const { t } = useI18n();
  // As a `Record`, this must have a title for each output, so a new `CallOutput` fails the type
  // check until it gets one here.
  const titles: Record<CallOutput, string> = {
    speaker: t('Speaker'),
    earpiece: t('Earpiece'),
    computer: t('Computer'),
  };
  // The computer takes precedence over whatever `speaker` says. An undefined `speaker` counts as
  // the speaker, because the earpiece is not offered then: with `onComputer` false, the menu has
  // two entries and "Speaker" is checked.
  const current = onComputer ? 'computer' : speaker === false ? 'earpiece' : 'speaker';
  const offered: CallOutput[] =
    speaker === undefined ? ['speaker', 'computer'] : ['speaker', 'earpiece', 'computer'];
  // The ids of the actions are the outputs themselves, which is why the id in the press event can
  // be cast to `CallOutput`.
  return (
    <MenuView
      actions={offered.map((id) => ({
        id,
        title: titles[id],
        state: id === current ? 'on' : 'off',
      }))}
      onPressAction={({ nativeEvent }) => chooseOutput(nativeEvent.event as CallOutput)}
    >
      <RoundButton
        label={titles[current]}
        symbol={current === 'computer' ? 'laptop-outline' : 'volume-high-outline'}
        selected={current !== 'earpiece'}
      />
    </MenuView>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap: 12, marginTop: 12 },
});
