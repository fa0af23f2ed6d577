/*
 * Shows the last step of creating a group: a preview of its avatar, a field for the name and a
 * button. The step keeps no state of its own, so the name, the progress and any error come from
 * the caller. The button and the return key both end in the same `onCreate`, whether or not a name
 * was entered.
 */
import { typeScale } from '@wemblix/client/appearance';
import { wordFor } from '@wemblix/i18n';
import { GROUP_NAME_MAX_LENGTH } from '@wemblix/schema/bots';
import { StyleSheet, TextInput, View } from 'react-native';

import { FORM_COLUMN_WIDTH } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { GroupAvatar } from '../avatars/groupAvatar';
import { NativeActionButton } from '../ui/actionButton';
import { FormError } from '../ui/settingsRows';
import type { PickableBot } from './botChipPicker';

/** Number of members in the preview of the group's avatar. */
const PREVIEW_MEMBERS = 3;

interface GroupNameStepProps {
  members: readonly PickableBot[];
  /**
   * The text as typed. It is trimmed here only to choose the button, so `onCreate` has to deal
   * with surrounding spaces and an empty name.
   */
  name: string;
  onChangeName: (name: string) => void;
  busy: boolean;
  error?: string;
  onCreate: () => void;
}

/** Preview of the group, with a field for its optional name. */
export function GroupNameStep(props: GroupNameStepProps) {
  const { members, name, onChangeName, busy, error, onCreate } = props;
  const { t, locale } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  // A name of only spaces counts as none: `'  '` gives the secondary button "Skip", while `' A '`
  // gives the primary button "Create".
  const isNamed = name.trim() !== '';
  const label = isNamed ? t('Create') : t('Skip');
  return (
    <View style={styles.column}>
      <GroupAvatar
        size={120}
        members={members
          .slice(0, PREVIEW_MEMBERS)
          .map(({ id: botId, color, avatarSet }) => ({ botId, color, avatarSet }))}
      />
      <TextInput
        accessibilityLabel={wordFor('nameOfThing', locale)}
        placeholder={t('Ex: Project Falcon')}
        placeholderTextColor={native.tertiaryLabel}
        maxLength={GROUP_NAME_MAX_LENGTH}
        autoFocus
        autoCapitalize="words"
        autoComplete="off"
        autoCorrect={false}
        returnKeyType="done"
        readOnly={busy}
        value={name}
        onChangeText={onChangeName}
        onSubmitEditing={onCreate}
        style={styles.name}
      />
      <NativeActionButton
        label={busy ? t('Creating…') : label}
        prominence={isNamed ? 'primary' : 'secondary'}
        fill
        disabled={busy}
        onPress={onCreate}
      />
      {error && <FormError>{error}</FormError>}
    </View>
  );
}

/**
 * In `name`, `lineHeight: undefined` has to follow the spread of `typeScale.title`, since it would
 * otherwise be overwritten by the line height of the title. `FORM_COLUMN_WIDTH` keeps the column
 * narrow in wide windows.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    column: {
      width: '100%',
      maxWidth: FORM_COLUMN_WIDTH,
      alignSelf: 'center',
      alignItems: 'center',
      gap: 20,
      paddingTop: 32,
      paddingHorizontal: 16,
    },
    name: {
      alignSelf: 'stretch',
      minHeight: 48,
      textAlign: 'center',
      ...typeScale.title,
      lineHeight: undefined,
      color: native.label,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
  });
