/*
 * Renders the suggestions for mentions and slash commands as rows of a shared scrollable frame.
 * The mention list shows the options exactly as it gets them, whereas the slash list filters
 * skills and actions by the query itself. Neither keeps state or edits the text: a tap passes the
 * picked object to a callback of the parent. Colors come from the theme through a common style
 * factory.
 */
import {
  type ComposerMention,
  SLASH_ACTIONS,
  type SlashAction,
  truncateSlashDescription,
} from '@wemblix/client/composer';
import { skillDisplayName } from '@wemblix/client/skills';
import { listSearch } from '@wemblix/client/text';
import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useMobileTokens, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { NativeSymbol, type SymbolName } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

// Lists for "@" and "/" above the input. The keyboard stays open while selecting an item.

function PickerList({ testID, children }: { testID: string; children: ReactNode }) {
  const styles = useThemedStyles(createStyles);
  return (
    <ScrollView testID={testID} keyboardShouldPersistTaps="always" style={styles.list}>
      {children}
    </ScrollView>
  );
}

/**
 * Bots are excluded because they are drawn as avatars. As a `Record` over the remaining kinds,
 * this stops compiling when a kind is added without a symbol.
 */
const MENTION_SYMBOLS: Record<Exclude<ComposerMention['kind'], 'bot'>, SymbolName> = {
  routine: 'time-outline',
  connector: 'extension-puzzle-outline',
  group: 'people',
  everyone: 'people',
};

/**
 * Shared by avatars and symbol circles, so that the names after them line up. The inset of the
 * separator depends on it too.
 */
const ICON_SIZE = 24;

function MentionOptionIcon({ mention }: { mention: ComposerMention }) {
  const { mutedForeground } = useMobileTokens();
  const styles = useThemedStyles(createStyles);
  const { kind, id, color, avatarSet } = mention;
  // Has to return before the lookup below: it narrows `kind` to the keys of `MENTION_SYMBOLS`. A
  // bot without a color gets the muted one.
  if (kind === 'bot')
    return (
      <BotAvatar
        color={color ?? mutedForeground}
        avatarSet={avatarSet}
        identity={id}
        size={ICON_SIZE}
      />
    );
  return (
    <View style={styles.icon}>
      <NativeSymbol android={MENTION_SYMBOLS[kind]} size={14} color={mutedForeground} />
    </View>
  );
}

interface MentionPickerProps {
  /**
   * Shown in this order and without a limit. The pair of kind and id has to be unique, since it is
   * the key of the row; an id alone could occur in two kinds.
   */
  options: readonly ComposerMention[];
  onPick: (mention: ComposerMention) => void;
}

/**
 * Separators are drawn above a row, except for the first, so none follows the last. Only routines
 * and connectors show a subtitle, which is aligned to the far edge and keeps a minimum width next
 * to a long name. Empty `options` still draw the frame, unlike in `SlashPicker`.
 */
export function MentionPicker({ options, onPick }: MentionPickerProps) {
  const styles = useThemedStyles(createStyles);
  return (
    <PickerList testID="mention-picker">
      {options.map((mention, at) => (
        <View key={`${mention.kind}:${mention.id}`}>
          {at > 0 && <View style={styles.separator} />}
          <Touchable
            role="button"
            accessibilityLabel={`@${mention.name}`}
            onPress={() => onPick(mention)}
            style={styles.mention}
          >
            <MentionOptionIcon mention={mention} />
            <Text numberOfLines={1} style={styles.mentionName}>
              {mention.name}
            </Text>
            {(mention.kind === 'routine' || mention.kind === 'connector') && (
              <Text numberOfLines={1} style={styles.mentionSubtitle}>
                {mention.subtitle}
              </Text>
            )}
          </Touchable>
        </View>
      ))}
    </PickerList>
  );
}

/**
 * Limits the skills only; matching actions are all listed after them.
 */
const MAX_SHOWN_SKILLS = 8;

interface SlashPickerProps {
  /** The text after the "/". */
  query: string;
  skills: readonly AgentSkillCatalogEntry[];
  onPickSkill: (skill: AgentSkillCatalogEntry) => void;
  onPickAction: (action: SlashAction) => void;
}

/**
 * Lists matching skills first, then matching actions. They have separate callbacks because the
 * parent receives the whole entry, and the two types differ.
 */
export function SlashPicker({ query, skills, onPickSkill, onPickAction }: SlashPickerProps) {
  const { t } = useI18n();
  const { mutedForeground } = useMobileTokens();
  const styles = useThemedStyles(createStyles);

  // The limit applies after the search, so a skill further down is still found by a more specific
  // query: of 20 matches the first 8 are shown, and typing on can bring up the others. The stored
  // name is searched as well as the displayed one, which may differ.
  const shownSkills = listSearch(skills, query, {
    text: (skill) => [skill.name, skillDisplayName(skill, t), skill.description],
  }).visible.slice(0, MAX_SHOWN_SKILLS);
  // Matches the label both as defined and as translated, so either wording finds the action.
  const actions = listSearch(SLASH_ACTIONS, query, {
    text: ({ label }) => [label, t(label)],
  }).visible;
  // Without this, a query that matches nothing would leave an empty bordered box above the input.
  // It has to stay below the hooks, which must run in every render.
  if (!shownSkills.length && !actions.length) return null;

  return (
    <PickerList testID="slash-picker">
      {shownSkills.map((skill) => {
        // The same name that the search covers, used for both the visible text and the
        // accessibility label.
        const name = skillDisplayName(skill, t);
        return (
          <Touchable
            key={skill.id}
            role="button"
            accessibilityLabel={t('Skill {name}', { name })}
            onPress={() => onPickSkill(skill)}
            style={styles.skill}
          >
            <NativeSymbol android="cube-outline" size={16} color={mutedForeground} />
            <View style={styles.skillTexts}>
              <Text style={styles.slashName}>{name}</Text>
              <Text numberOfLines={1} style={styles.skillDescription}>
                {truncateSlashDescription(skill.description)}
              </Text>
            </View>
          </Touchable>
        );
      })}
      {actions.map((action) => (
        <Touchable
          key={action.id}
          role="button"
          accessibilityLabel={t(action.label)}
          onPress={() => onPickAction(action)}
          style={[styles.skill, styles.action]}
        >
          <NativeSymbol android="settings-outline" size={16} color={mutedForeground} />
          <Text style={styles.slashName}>{t(action.label)}</Text>
        </Touchable>
      ))}
    </PickerList>
  );
}

/**
 * The list is as high as its rows, but shrinks and scrolls when space is short. The separator
 * starts where the names do: 14 padding + 24 icon + 12 gap = 50, so these values have to change
 * together. Skill rows align their icon with the top of two lines of text, while `action` centers
 * it beside a single one.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    list: {
      flexGrow: 0,
      flexShrink: 1,
      marginTop: 12,
      borderRadius: 14,
      borderWidth: 1,
      borderColor: tokens.border,
      backgroundColor: tokens.card,
    },
    separator: { height: 1, marginStart: 50, backgroundColor: tokens.border },
    icon: {
      width: ICON_SIZE,
      height: ICON_SIZE,
      borderRadius: ICON_SIZE / 2,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: tokens.muted,
    },
    mention: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      minHeight: 44,
      paddingHorizontal: 14,
    },
    mentionName: { flexShrink: 1, fontSize: 17, color: tokens.foreground },
    mentionSubtitle: {
      flex: 1,
      minWidth: 80,
      fontSize: 13,
      textAlign: 'right',
      color: tokens.mutedForeground,
    },
    skill: { flexDirection: 'row', gap: 10, paddingHorizontal: 14, paddingVertical: 10 },
    action: { alignItems: 'center' },
    skillTexts: { flex: 1, gap: 2 },
    slashName: { fontSize: 14, color: tokens.foreground },
    skillDescription: { fontSize: 12.5, color: tokens.mutedForeground },
  });
