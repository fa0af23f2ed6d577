/*
 * Lists bots with a switch each, and reports every change as a complete new array of member IDs.
 * The caller owns the selection, while the picker remembers the filter, whether all bots are shown
 * and which members were removed. Collapsed, it shows the current and the removed members;
 * expanded, it searches all bots passed to it. The limits are enforced twice: rows disable their
 * switch when the group is full, and `setMember` ignores additions beyond the maximum.
 */
import { typeScale } from '@wemblix/client/appearance';
import { listSearch } from '@wemblix/client/text';
import { GROUP_MEMBER_MAX, GROUP_MEMBER_MIN } from '@wemblix/schema/bots';
import { useDeferredValue, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { SettingsGroup, SettingsInputRow, SettingsLabel } from '../ui/settingsRows';
import { NativeSwitch } from '../ui/switch';
import { Touchable } from '../ui/touchable';
import { BotFace, type PickableBot } from './botChipPicker';

interface BotMemberPickerProps {
  bots: readonly PickableBot[];
  /** IDs of the members, in order. */
  selected: readonly string[];
  onChange: (selected: string[]) => void;
  /**
   * If omitted, the names in the rows can't be pressed.
   */
  onOpenBot?: (bot: PickableBot) => void;
  disabled?: boolean;
  /**
   * Read only on the first render; afterwards the button in the heading decides.
   */
  startsExpanded?: boolean;
}

/** Selects the members of a group. Lists only the members at first, and all bots on request. */
export function BotMemberPicker(props: BotMemberPickerProps) {
  const { bots, selected, onChange, onOpenBot, disabled = false, startsExpanded = false } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const [isExpanded, setExpanded] = useState(startsExpanded);
  const [filter, setFilter] = useState('');
  /** Removed members stay in the list, so that the user can undo a mistake. */
  const [released, setReleased] = useState<readonly string[]>([]);

  // Keeps the field responsive while a long list renders.
  const wanted = useDeferredValue(filter);
  // Also holds if there are more members than allowed. Removing them remains possible, since only
  // additions depend on it.
  const isFull = selected.length >= GROUP_MEMBER_MAX;

  // A member that is removed and added again moves to the end: removing and adding `a` in `['a',
  // 'b']` gives `['b', 'a']`. Users can change the order this way.
  const setMember = (botId: string, isMember: boolean) => {
    if (!isMember) {
      // Repeated removals add the ID again, which has no effect because the list is only checked
      // with `includes`. The ID also stays after the bot is added back.
      setReleased([...released, botId]);
      onChange(selected.filter((id) => id !== botId));
    } else if (!isFull) onChange([...selected, botId]);
  };
  // Both lists follow the order of `bots` or the search, not that of the members. Collapsing
  // ignores the filter but keeps its text for the next time all bots are shown.
  const shown = isExpanded
    ? listSearch(bots, wanted, { text: ({ name }) => name }).visible
    : bots.filter(({ id }) => selected.includes(id) || released.includes(id));
  const rows = shown.map((bot) => (
    <MemberRow
      key={bot.id}
      bot={bot}
      isMember={selected.includes(bot.id)}
      isFull={isFull}
      disabled={disabled}
      onOpen={onOpenBot}
      onChange={(isMember) => setMember(bot.id, isMember)}
    />
  ));

  // The heading counts `selected`, not the visible rows, which may include removed members. The
  // allowed range appears when all bots are shown, or when there are too few members: with a
  // minimum of 2, a collapsed list with one member shows it.
  return (
    <View style={styles.picker}>
      <View style={styles.heading}>
        <SettingsLabel>{t('Members ({count})', { count: selected.length })}</SettingsLabel>
        <NativeActionButton
          label={isExpanded ? t('Show selected') : t('Show all')}
          prominence="quiet"
          size="compact"
          fill={false}
          onPress={() => setExpanded(!isExpanded)}
        />
      </View>
      <SettingsGroup
        footer={
          (isExpanded || selected.length < GROUP_MEMBER_MIN) &&
          t('Pick {min}–{max}', { min: GROUP_MEMBER_MIN, max: GROUP_MEMBER_MAX })
        }
      >
        {isExpanded && (
          <SettingsInputRow
            accessibilityLabel={t('Filter bots')}
            placeholder={t('Filter bots')}
            autoCapitalize="none"
            autoCorrect={false}
            returnKeyType="search"
            value={filter}
            onChangeText={setFilter}
          />
        )}
        {rows}
        {rows.length === 0 && (
          <Text style={styles.nobody}>
            {isExpanded ? t('No matching bots') : t('No members yet')}
          </Text>
        )}
      </SettingsGroup>
    </View>
  );
}

interface MemberRowProps {
  bot: PickableBot;
  isMember: boolean;
  /**
   * Blocks only switches that are off, so that a full group can still lose members.
   */
  isFull: boolean;
  disabled: boolean;
  onOpen?: (bot: PickableBot) => void;
  onChange: (isMember: boolean) => void;
}

/**
 * Shows a bot next to its switch. The avatar and the name are the same in both variants, but form
 * a button only if there is something to open.
 */
function MemberRow({ bot, isMember, isFull, disabled, onOpen, onChange }: MemberRowProps) {
  const styles = useThemedStyles(createStyles);
  const face = (
    <>
      {/* Animating all bots at once would be slow on phones. */}
      <BotFace bot={bot} size={34} motion={isMember ? undefined : 'static'} />
      <Text numberOfLines={1} style={styles.name}>
        {bot.name}
      </Text>
    </>
  );
  // Without `onOpen`, the name is hidden from screen readers, because the switch already has it as
  // its label and it would be read twice.
  return (
    <View style={styles.row}>
      {onOpen ? (
        <Touchable
          role="button"
          accessibilityLabel={bot.name}
          disabled={disabled}
          onPress={() => onOpen(bot)}
          style={styles.bot}
        >
          {face}
        </Touchable>
      ) : (
        <View aria-hidden style={styles.bot}>
          {face}
        </View>
      )}
      <View style={styles.switch}>
        <NativeSwitch
          accessibilityLabel={bot.name}
          value={isMember}
          disabled={disabled || (isFull && !isMember)}
          onValueChange={onChange}
        />
      </View>
    </View>
  );
}

/**
 * `bot` starts from a width of 160 and may grow or shrink, which determines when the switch wraps.
 * Aligning rows to the end keeps a wrapped switch on the same side as the others.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    picker: { gap: 4 },
    heading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
    /** If the window is narrow or the text is large, the switch wraps below the name. */
    row: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      justifyContent: 'flex-end',
      paddingEnd: 16,
    },
    bot: {
      flexGrow: 1,
      flexShrink: 1,
      flexBasis: 160,
      minHeight: 56,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 8,
    },
    switch: { marginVertical: 8 },
    name: { flexShrink: 1, fontSize: 17, color: native.label },
    nobody: { ...typeScale.secondary, color: native.secondaryLabel, padding: 16 },
  });
