/*
 * Shows the avatar, the name and, unless the bot is a leader bot, the role at the top of the
 * settings, and opens an editor for each. The avatar editor reports to `edit`, so its result joins
 * the draft and waits for a save of the form. Name and role go through `change` instead, which
 * handles them outside of the draft, one field at a time.
 */
import {
  BOT_NAME_MAX_LENGTH,
  BOT_ROLE_MAX_LENGTH,
  isLeaderBot,
  limitBotRole,
} from '@wemblix/schema/bots';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { BotAvatar } from '../../avatars/botAvatar';
import { NativeSymbol } from '../../ui/symbol';
import { ProfileEditDialog } from '../../ui/textEditing';
import { Touchable } from '../../ui/touchable';
import { AvatarEditor } from './avatarEditor';
import type { BotForm } from './botForm';

/** Avatar, name and role. Each opens its own editor. */
export function BotIdentity({ bot, draft, edit, fields, change }: BotForm) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  const [isEditingAvatar, setEditingAvatar] = useState(false);
  // Taken from the draft, so the avatar shows a selection before it is saved. The identity and the
  // status below come from the saved bot.
  const { color, avatarSet } = draft;
  // An empty name is dropped: `!text` is then true and `change` isn't called. The role has no such
  // check, so an empty text is passed on like any other.
  return (
    <View style={styles.identity}>
      <Touchable
        role="button"
        accessibilityLabel={t('Edit avatar')}
        onPress={() => setEditingAvatar(true)}
        style={styles.avatar}
      >
        <BotAvatar
          color={color}
          avatarSet={avatarSet}
          identity={bot.id}
          size={64}
          status={bot.status}
        />
        <View style={styles.pencil}>
          <NativeSymbol android="pencil" size={12} color={tokens.foreground} />
        </View>
      </Touchable>
      <ProfileEditDialog
        label={t('Name')}
        editLabel={t('Edit name')}
        value={fields.name}
        maxLength={BOT_NAME_MAX_LENGTH}
        defaultText={t('New bot')}
        large
        onCommit={(text) => !text || change('name', text)}
      />
      {!isLeaderBot(bot) && (
        <ProfileEditDialog
          label={t('Role')}
          editLabel={t('Edit role')}
          value={fields.role}
          placeholder={t('Role')}
          maxLength={BOT_ROLE_MAX_LENGTH}
          limit={limitBotRole}
          onCommit={(text) => change('role', text)}
        />
      )}
      {isEditingAvatar && (
        <AvatarEditor
          bot={bot}
          avatar={{ color, avatarSet }}
          onChange={edit}
          onClose={() => setEditingAvatar(false)}
        />
      )}
    </View>
  );
}

/**
 * The pencil has a radius of half its 24 points, which makes it a circle. Its border has the
 * colour of the screen, so it looks cut out of the avatar.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    identity: { alignItems: 'center' },
    avatar: { marginBottom: 8 },
    pencil: {
      position: 'absolute',
      end: -4,
      bottom: -4,
      width: 24,
      height: 24,
      borderRadius: 12,
      borderWidth: 2,
      borderColor: tokens.background,
      backgroundColor: tokens.muted,
      alignItems: 'center',
      justifyContent: 'center',
    },
  });
