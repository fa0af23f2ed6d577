/*
 * Shows the archived chats of all spaces and runs the actions on them. `ArchivedBots` reads the
 * shared cached lists and picks between a placeholder, an error with a retry button, and the rows.
 * `useArchivedActions` supplies the row callbacks: they send requests to the space of the chat,
 * and take a restored or deleted chat out of the cached lists after the server has succeeded.
 */
import { typeScale } from '@wemblix/client/appearance';
import { errorText, settleChange } from '@wemblix/client/server';
import type { Bot, Group } from '@wemblix/schema/bots';
import { router, useIsFocused, useNavigation } from 'expo-router';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { askInAlert, showAlert } from '../platform/alerts';
import { rpcIn } from '../server/spaceCall';
import { SettingsPage } from '../settings/settingsPage';
import { openFromSettingsSheet } from '../settings/settingsSheet';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';
import { FormError } from '../ui/settingsRows';
import { ArchivedBotList } from './archivedBotList';
import { notifyArchivedChatsChanged } from './archivedChats';
import { removeFromArchived, useArchivedChats } from './archivedLists';
import { confirmDeleteBot, restoreArchivedBot } from './chatActions';

/** Lists the archived chats of all spaces, to open, restore or delete them. */
export function ArchivedBots() {
  const { t } = useI18n();
  // Focus serves as `enabled`, so that coming back to the screen refetches the lists.
  const { bots, groups, error, reload } = useArchivedChats(useIsFocused(), { isFresh: true });
  const actions = useArchivedActions();
  const retrying = useBusyAction();
  const problem = error ? errorText(error, t('Could not load chats')) : undefined;
  const hasChats = Boolean(bots?.length || groups?.length);

  // An error and chats can appear together: with three bots loaded and the groups failed, the page
  // shows the error above the three rows. Without a problem, null bots mean that the first load is
  // still running.
  if (!hasChats && !problem) return <NoChats isLoading={!bots} />;
  return (
    <SettingsPage>
      {problem && (
        <View style={styles.problem}>
          <FormError>{problem}</FormError>
          <NativeActionButton
            label={t('Try again')}
            prominence="secondary"
            fill={false}
            busy={retrying.busy}
            onPress={() => retrying.run(reload)}
          />
        </View>
      )}
      {hasChats && <ArchivedBotList bots={bots ?? []} groups={groups ?? []} {...actions} />}
    </SettingsPage>
  );
}

function NoChats({ isLoading }: { isLoading: boolean }) {
  const { t } = useI18n();
  const { native } = useTheme();
  return (
    <View style={styles.centred}>
      {isLoading ? (
        <ActivityIndicator />
      ) : (
        <Text style={[typeScale.secondary, { color: native.secondaryLabel }]}>
          {t('No archived chats')}
        </Text>
      )}
    </View>
  );
}

/** Runs one action at a time. Errors are only shown while the screen is focused. */
function useArchivedActions() {
  const { t } = useI18n();
  const { busy, run } = useBusyAction();
  const navigation = useNavigation();

  // The chat leaves the cached lists once `task` has resolved; after an error it stays, so that
  // the user can try again.
  const restore = (chat: Bot | Group, task: () => Promise<unknown>, failure: string) =>
    run(async () => {
      try {
        await task();
        removeFromArchived(chat.id);
      } catch (error) {
        if (navigation.isFocused()) void showAlert(failure, errorText(error, t('Try again.')));
      }
    });

  const open = async (bot: Bot): Promise<void> => {
    // Kept outside of `run`, so that the alert below appears after the action has ended. The
    // screen isn't busy while the alert waits, and a retry can start a new run.
    let failure: unknown;
    await run(async () => {
      try {
        // If the conversation can't be loaded, keep the settings open.
        await rpcIn(bot.spaceId)('threads/get', { botId: bot.id });
        // Leaves `failure` undefined, so that no alert follows either.
        if (!navigation.isFocused()) return;
        const { id: botId, name, spaceId } = bot;
        // Route parameters are strings, hence '1' instead of a boolean.
        const params = { botId, name, spaceId, readOnly: '1' };
        openFromSettingsSheet(router, { pathname: '/thread', params });
      } catch (error) {
        failure = error;
      }
    });
    if (failure === undefined || !navigation.isFocused()) return;
    const triesAgain = await askInAlert({
      title: t('Could not load bot'),
      message: errorText(failure, t('Try again.')),
      buttons: [
        { text: t('Cancel'), answer: false, style: 'cancel' },
        { text: t('Try again'), answer: true },
      ],
    });
    // Focus is checked again, since the user may have left while the alert was open.
    if (triesAgain && navigation.isFocused()) await open(bot);
  };

  return {
    pending: busy,
    onOpen: open,
    onRestore: (bot: Bot) =>
      restore(bot, () => restoreArchivedBot(bot.id, bot.spaceId), t('Could not restore bot')),
    async onDelete(bot: Bot) {
      // The row stays if the user cancels or the deletion fails, as the result is false then.
      if (await confirmDeleteBot(bot, () => navigation.isFocused())) removeFromArchived(bot.id);
    },
    onRestoreGroup: (group: Group) =>
      restore(
        group,
        async () => {
          // Bound to the space of the group, which may differ from the selected one.
          const call = rpcIn(group.spaceId);
          // A group that is back in the regular list counts as restored, even if the response was
          // lost.
          await settleChange(call('groups/restore', { groupId: group.id }), async () =>
            (await call('groups/list')).some(({ id }) => id === group.id),
          );
          // Skipped if the change fails. Listeners then refetch, while `restore` removes the row
          // without waiting for them.
          notifyArchivedChatsChanged();
        },
        t('Could not update chat'),
      ),
  };
}

const styles = StyleSheet.create({
  problem: { gap: 12, paddingHorizontal: 16 },
  centred: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 32 },
});
