/*
 * Shows a bot's profile: its identity, links to its other screens and a notification switch, with
 * further actions in the header menu. The data arrives in stages: the name from the route, then
 * the inbox entry, then the full record from `useBotRecord`, and a later source takes precedence
 * over an earlier one. Parts that need the full record, such as the switch, appear only once it
 * has loaded.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { InboxBot } from '@wemblix/client/inbox';
import { displayName } from '@wemblix/client/server';
import { type Bot, botRole, canTogglePause } from '@wemblix/schema/bots';
import { router, Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { useInboxBot } from '../chats/chatDirectory';
import type { rpc } from '../server/procedureCall';
import { SettingsPage } from '../settings/settingsPage';
import { NativeActionButton } from '../ui/actionButton';
import { showFailure } from '../ui/failureAlert';
import { SettingsGroup } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';
import { botProfileMenuOptions, useBotProfileActions } from './botMenu';
import { BotPlaces } from './botPlaces';
import { useBotRecord } from './botRecord';
import { createInstantSaves, useInstantFields } from './settings/instantFields';

export function BotProfile() {
  const { botId = '', name } = useLocalSearchParams<{ botId?: string; name?: string }>();
  // The key remounts the profile for another bot. State that is created once per mount, such as
  // the space in `useBotRecord` and the saves in `NotificationSwitch`, therefore can't carry over
  // from the previous one.
  return <Profile key={botId} botId={botId} routeName={name} />;
}

function Profile({ botId, routeName }: { botId: string; routeName?: string }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const { bot, spaceId, call, reload } = useBotRecord(botId);
  // The inbox has enough data to show the bot while its record is loading.
  const listed = useInboxBot(botId);
  const shown = bot ?? listed;
  // The name in the route is a fallback, since it may be outdated after the bot is renamed.
  const name = displayName(shown?.name ?? routeName, t('Bot'));
  // Has three values: true, false, or undefined if the record hasn't loaded or the bot can't be
  // paused. Undefined must stay distinct from false, because the menu offers no "Pause" for a
  // leader.
  const paused = bot && canTogglePause(bot) ? Boolean(bot.pausedAt) : undefined;
  const actions = useBotProfileActions({ id: botId, name, spaceId, paused }, reload);
  return (
    <SettingsPage>
      <Stack.Screen
        options={{
          title: name,
          ...(botId && botProfileMenuOptions(actions, t('Bot actions'), tokens.foreground)),
        }}
      />
      <BotIdentity botId={botId} name={name} bot={shown} />
      <BotPlaces botId={botId} name={name} />
      {bot && <NotificationSwitch bot={bot} call={call} />}
    </SettingsPage>
  );
}

/**
 * Takes an `InboxBot`, so that it can be drawn before the full record is there. Without a bot, an
 * empty box of the avatar's size holds the place, and the words below don't jump when the avatar
 * appears.
 */
function BotIdentity({ botId, name, bot }: { botId: string; name: string; bot?: InboxBot }) {
  const { t } = useI18n();
  const { native } = useTheme();
  const role = bot && botRole(bot, t('Leader'));
  return (
    <View style={styles.identity}>
      {bot ? (
        <BotAvatar
          size={AVATAR_SIZE}
          color={bot.color}
          avatarSet={bot.avatarSet}
          identity={bot.id}
          status={bot.status}
          paused={Boolean(bot.pausedAt)}
        />
      ) : (
        <View style={styles.noAvatar} />
      )}
      <View style={styles.words}>
        <Text role="heading" style={[styles.name, { color: native.label }]}>
          {name}
        </Text>
        {Boolean(role) && (
          <Text numberOfLines={2} style={[styles.role, { color: native.secondaryLabel }]}>
            {role}
          </Text>
        )}
        {bot?.pausedAt && (
          <Text style={[styles.role, { color: native.secondaryLabel }]}>{t('Paused')}</Text>
        )}
      </View>
      <NativeActionButton
        label={t('Edit')}
        prominence="secondary"
        fill={false}
        style={styles.edit}
        onPress={() => router.navigate({ pathname: '/bot-settings', params: { botId } })}
      />
    </View>
  );
}

function NotificationSwitch({ bot, call }: { bot: Bot; call: typeof rpc }) {
  const { t } = useI18n();
  // Created once per mount, so that pending changes survive rendering. `useBotRecord` makes a new
  // `call` on each render, and the saves keep the one from the first. Changes sent with it are
  // also written into the record.
  const [saves] = useState(() => createInstantSaves(bot.id, call));
  const { notifyOnFinish } = useInstantFields(bot, saves);
  const change = (notifies: boolean) =>
    showFailure(
      () => saves.change(bot, 'notifyOnFinish', notifies),
      t('Could not update notifications'),
    );
  return (
    <SettingsGroup footer={t('Get notified when this Bot finishes or needs input')}>
      <SettingsSwitch label={t('Notifications')} value={notifyOnFinish} onChange={change} />
    </SettingsGroup>
  );
}

/**
 * Shared by the avatar and its placeholder, which must have the same size. It has to be defined
 * before `styles`, which reads it while the module loads.
 */
const AVATAR_SIZE = 96;

const styles = StyleSheet.create({
  identity: { alignItems: 'center', gap: 12 },
  noAvatar: { width: AVATAR_SIZE, height: AVATAR_SIZE },
  words: { alignSelf: 'stretch', gap: 2 },
  name: { ...typeScale.title, textAlign: 'center' },
  role: { ...typeScale.secondary, textAlign: 'center' },
  edit: { alignSelf: 'center' },
});
