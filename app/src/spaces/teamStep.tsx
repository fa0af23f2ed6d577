/*
 * Edits the bots of a space draft: the leader in a fixed first group, then a group per member with
 * name and role. The draft belongs to the parent; edits and removals are reported by member key,
 * so they don't depend on positions. Adding a bot also moves the focus to its name field, through
 * a ref that the member groups share.
 */
import { fontWeight } from '@wemblix/client/appearance';
import type { NewSpaceDraft, NewSpaceMember } from '@wemblix/client/spaces';
import { BOT_NAME_MAX_LENGTH, BOT_TEMPLATE_ROLE_MAX_LENGTH } from '@wemblix/schema/bots';
import { SPACE_TEAM_MAX } from '@wemblix/schema/spaces';
import { type Ref, useRef } from 'react';
import { StyleSheet, Text, type TextInput, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { openKeyboardSoon } from '../ui/openKeyboard';
import { SettingsGroup, SettingsInputRow } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

type MemberChanges = Partial<Pick<NewSpaceMember, 'name' | 'role'>>;

interface TeamStepProps {
  draft: NewSpaceDraft;
  /**
   * Compared with the current name: while they are equal, focusing the field selects the text, so
   * typing replaces it. A name the user has changed is left unselected.
   */
  suggestedLeader: string;
  renameLeader: (name: string) => void;
  edit: (key: string, changes: MemberChanges) => void;
  remove: (key: string) => void;
  add: () => void;
}

/** The bots of the new space: a leader and up to twelve others. */
export function TeamStep(props: TeamStepProps) {
  const { draft, suggestedLeader, renameLeader, edit, remove, add } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Shared by the name fields of all members. React sets a ref when a field mounts, so it holds
  // the one mounted last, wherever it is in the list. Removing a member clears it until another
  // field mounts.
  const newestName = useRef<TextInput>(null);
  return (
    <>
      <SettingsGroup>
        <SettingsInputRow
          accessibilityLabel={t('Leader')}
          maxLength={BOT_NAME_MAX_LENGTH}
          autoCapitalize="words"
          autoCorrect={false}
          leading={<InitialBadge name={draft.leaderName} />}
          trailing={<Text style={styles.caption}>{t('Leader')}</Text>}
          selectTextOnFocus={draft.leaderName === suggestedLeader}
          value={draft.leaderName}
          onChangeText={renameLeader}
        />
      </SettingsGroup>
      {draft.team.map((member) => (
        <MemberGroup
          key={member.key}
          member={member}
          nameRef={newestName}
          onChange={(changes) => edit(member.key, changes)}
          onRemove={() => remove(member.key)}
        />
      ))}
      <NativeActionButton
        label={t('New bot')}
        icon={{ android: 'add' }}
        prominence="secondary"
        disabled={draft.team.length >= SPACE_TEAM_MAX}
        onPress={() => {
          // The new field doesn't exist until the next render. That is why a function is passed
          // below: reading `newestName.current` right here would give the field of an earlier
          // member, or null.
          add();
          // Android scrolls to the top if a field is focused before its layout, as by `autoFocus`.
          openKeyboardSoon(() => newestName.current);
        }}
      />
    </>
  );
}

interface MemberGroupProps {
  member: NewSpaceMember;
  nameRef: Ref<TextInput>;
  /**
   * Carries either the name or the role, so the receiver must keep the other value.
   */
  onChange: (changes: MemberChanges) => void;
  onRemove: () => void;
}

/**
 * The remove button is a 20 point icon with a `hitSlop` of 12 on each side, which makes a touch
 * area of 20 + 2 × 12 = 44 points. Its label includes the bot's name, so that screen reader users
 * can tell the buttons apart.
 */
function MemberGroup({ member, nameRef, onChange, onRemove }: MemberGroupProps) {
  const { name, role } = member;
  const { t } = useI18n();
  const { native } = useTheme();
  return (
    <SettingsGroup>
      <SettingsInputRow
        ref={nameRef}
        accessibilityLabel={t('Name')}
        placeholder={t('Name')}
        maxLength={BOT_NAME_MAX_LENGTH}
        autoCapitalize="words"
        autoCorrect={false}
        leading={<InitialBadge name={name} />}
        trailing={
          <Touchable
            role="button"
            accessibilityLabel={t('Remove {name}', { name })}
            hitSlop={12}
            onPress={onRemove}
          >
            <NativeSymbol android="close-circle" size={20} color={native.tertiaryLabel} />
          </Touchable>
        }
        value={name}
        onChangeText={(text) => onChange({ name: text })}
      />
      <SettingsInputRow
        accessibilityLabel={t('Role')}
        placeholder={t('Role')}
        maxLength={BOT_TEMPLATE_ROLE_MAX_LENGTH}
        value={role}
        onChangeText={(text) => onChange({ role: text })}
      />
    </SettingsGroup>
  );
}

/** Placeholder for the bot's avatar. */
function InitialBadge({ name }: { name: string }) {
  const styles = useThemedStyles(createStyles);
  // Destructuring a string takes a whole code point, so an emoji of two UTF-16 units isn't cut in
  // half. For " anna" this gives "a", shown as "A"; a blank name gives an empty badge.
  const [initial = ''] = name.trim();
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.badge}>
      <Text allowFontScaling={false} style={styles.initial}>
        {initial.toLocaleUpperCase()}
      </Text>
    </View>
  );
}

/**
 * Used by both the step and the badge. The radius of 16 is half of the badge's 32, which makes it
 * a circle.
 */
const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    caption: { fontSize: 14, color: native.secondaryLabel },
    badge: {
      width: 32,
      height: 32,
      borderRadius: 16,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: tokens.secondary,
    },
    initial: { fontSize: 14, fontWeight: fontWeight.semibold, color: tokens.mutedForeground },
  });
