/*
 * Shows the selected bots as chips, followed by a search field, above a scrolling list of the bots
 * that can still be added. The caller owns the selection; the picker itself holds only the search
 * text. Pressing a row, pressing a chip or deleting backwards in the empty field passes a complete
 * new array of IDs to `onChange`, and the chips and rows follow from the next `selected`. The bot
 * type and `BotFace` are also used by the other pickers and steps for groups.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { InboxBot } from '@wemblix/client/inbox';
import { listSearch } from '@wemblix/client/text';
import { GROUP_MEMBER_MAX, GROUP_MEMBER_MIN } from '@wemblix/schema/bots';
import { useDeferredValue, useState } from 'react';
import { type StyleProp, StyleSheet, Text, TextInput, View, type ViewStyle } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { AvatarList } from '../avatars/avatarList';
import { BotAvatar } from '../avatars/botAvatar';
import { announce } from '../platform/announce';
import { useWasEmpty } from '../ui/emptyField';
import { FormScrollView } from '../ui/formScrollView';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

/**
 * Only the fields needed to show and filter a bot. `groupCandidates` can therefore also build one
 * from a group member that is missing in the list of bots.
 */
export type PickableBot = Pick<
  InboxBot,
  'id' | 'name' | 'color' | 'avatarSet' | 'status' | 'pausedAt' | 'archivedAt'
>;

interface BotChipPickerProps {
  bots: readonly PickableBot[];
  /** IDs of the selected bots, in the order of selection. */
  selected: readonly string[];
  /**
   * Receives the whole new selection, not just the bot that changed.
   */
  onChange: (selected: string[]) => void;
  style?: StyleProp<ViewStyle>;
  contentContainerStyle?: StyleProp<ViewStyle>;
}

/** Selects bots like the recipients of a message: as chips above the list of all others. */
export function BotChipPicker({ bots, selected, onChange, ...list }: BotChipPickerProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const [search, setSearch] = useState('');
  const wasEmpty = useWasEmpty(search);
  // Keeps the field responsive while a long list renders.
  const wanted = useDeferredValue(search);
  // Archived bots can't be added, but one that is already selected still gets its chip, since
  // `chosen` doesn't check for it.
  const others = bots.filter(({ id, archivedAt }) => !archivedAt && !selected.includes(id));
  const offered = listSearch(others, wanted, { text: ({ name }) => name }).visible;
  // Goes through `selected` rather than `bots` to keep the order of selection. An ID without a bot
  // yields `[]` and vanishes: `['b', 'x', 'a']` without a bot `x` shows the chips b and a. It
  // still counts towards the maximum.
  const chosen = selected.flatMap((id) => bots.find((bot) => bot.id === id) ?? []);

  const range = t('Pick {min}–{max}', { min: GROUP_MEMBER_MIN, max: GROUP_MEMBER_MAX });

  const add = (id: string) => {
    // At the maximum, the press only announces the allowed range. The selection and the search
    // text stay unchanged.
    if (selected.length >= GROUP_MEMBER_MAX) {
      announce(range);
      return;
    }
    onChange([...selected, id]);
    // Brings back the full list for the next pick.
    setSearch('');
  };

  // An element rather than a component defined in here. Such a component would have a new type on
  // each render, so the field would remount and lose its focus.
  const recipients = (
    <View style={styles.recipients}>
      <Text style={styles.to}>{t('To:')}</Text>
      {chosen.map((bot) => (
        <Chip
          key={bot.id}
          bot={bot}
          onRemove={() => onChange(selected.filter((id) => id !== bot.id))}
        />
      ))}
      <TextInput
        accessibilityLabel={t('Search bots')}
        placeholder={chosen.length > 0 ? t('Add another') : t('Search bots')}
        placeholderTextColor={native.tertiaryLabel}
        autoFocus
        autoCapitalize="none"
        autoComplete="off"
        autoCorrect={false}
        spellCheck={false}
        returnKeyType="search"
        submitBehavior="submit"
        value={search}
        onChangeText={setSearch}
        onKeyPress={({ nativeEvent }) => {
          // Backspace has to erase the search text first. Only in a field that was already empty
          // does it remove the latest bot: `['a', 'b']` becomes `['a']`. Without the check for
          // `wasEmpty`, erasing the last letter could remove a bot too.
          if (nativeEvent.key === 'Backspace' && wasEmpty() && selected.length > 0)
            onChange(selected.slice(0, -1));
        }}
        style={styles.field}
      />
      <Text style={styles.range}>{range}</Text>
    </View>
  );
  return (
    <AvatarList
      {...list}
      data={offered}
      keyExtractor={({ id }) => id}
      renderRow={(bot) => <OfferedBot bot={bot} onAdd={add} />}
      operation="row.render"
      ListHeaderComponent={recipients}
      renderScrollComponent={(scroll) => <FormScrollView {...scroll} />}
    />
  );
}

interface BotFaceProps {
  bot: PickableBot;
  size: number;
  /**
   * If omitted, `BotAvatar` decides about the motion.
   */
  motion?: 'static';
}

/**
 * Maps a bot to the props of its avatar. Size and motion pass through unchanged, and the time of
 * the pause is reduced to whether there is one.
 */
export const BotFace = ({ bot, ...face }: BotFaceProps) => (
  <BotAvatar
    {...face}
    identity={bot.id}
    color={bot.color}
    avatarSet={bot.avatarSet}
    status={bot.status}
    paused={Boolean(bot.pausedAt)}
  />
);

/**
 * Passes the ID to `onAdd`, which checks the maximum, so the row stays pressable even if no more
 * bots fit.
 */
function OfferedBot({ bot, onAdd }: { bot: PickableBot; onAdd: (id: string) => void }) {
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable
      role="button"
      accessibilityLabel={bot.name}
      onPress={() => onAdd(bot.id)}
      style={styles.row}
    >
      <BotFace bot={bot} size={36} />
      <Text numberOfLines={1} style={styles.name}>
        {bot.name}
      </Text>
    </Touchable>
  );
}

/**
 * The whole chip is the button for removal, so its label names the action and not just the bot.
 */
function Chip({ bot, onRemove }: { bot: PickableBot; onRemove: () => void }) {
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable
      role="button"
      accessibilityLabel={t('Remove {name}', { name: bot.name })}
      hitSlop={4}
      onPress={onRemove}
      style={styles.chip}
    >
      {/* Too small to show the bot's activity. */}
      <BotAvatar identity={bot.id} color={bot.color} avatarSet={bot.avatarSet} size={20} />
      <Text numberOfLines={1} style={styles.chipName}>
        {bot.name}
      </Text>
      <NativeSymbol android="close" size={14} color={native.secondaryLabel} />
    </Touchable>
  );
}

/**
 * The field takes the rest of the last line of chips, and wraps to a new line if less than 120 is
 * left. The full width of `range` puts it on a line of its own.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    recipients: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: 8,
      paddingHorizontal: 16,
      paddingVertical: 8,
      borderBottomWidth: StyleSheet.hairlineWidth,
      borderBottomColor: native.separator,
    },
    to: { fontSize: 16, color: native.secondaryLabel },
    chip: {
      maxWidth: '100%',
      minHeight: 32,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      paddingHorizontal: 8,
      borderRadius: 16,
      overflow: 'hidden',
      backgroundColor: native.fill,
    },
    chipName: { flexShrink: 1, fontSize: 15, color: native.label },
    field: {
      flexGrow: 1,
      minWidth: 120,
      minHeight: 44,
      paddingVertical: 8,
      fontSize: 16,
      color: native.label,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
    range: { ...typeScale.caption, width: '100%', color: native.secondaryLabel },
    row: {
      minHeight: 56,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 8,
    },
    name: { flexShrink: 1, fontSize: 17, color: native.label },
  });
