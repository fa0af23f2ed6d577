import { settleChange } from '@wemblix/client/server';
import { wordFor } from '@wemblix/i18n';
import { GROUP_MEMBER_MAX, GROUP_MEMBER_MIN, GROUP_NAME_MAX_LENGTH } from '@wemblix/schema/bots';
import { router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmDeleteGroup } from '../chats/chatActions';
import { useSpaceChats } from '../chats/chatDirectory';
import { useServerRead } from '../server/serverRead';
import { shownSpaceId } from '../session/spaceSelection';
import { SettingsPage } from '../settings/settingsPage';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';
import { FormField } from '../ui/formField';
import { useLeaveScreen, useReturnHome } from '../ui/leaveScreen';
import { FormError } from '../ui/settingsRows';
import { useUnsavedWork } from '../ui/unsavedWork';
import { groupCandidates, groupChanges } from './groupMembers';
import { BotMemberPicker } from './memberPicker';

/** The name and the members of a group. */
export function GroupSettingsScreen() {
  const { groupId = '' } = useLocalSearchParams<{ groupId?: string }>();
  return <GroupSettings key={groupId} groupId={groupId} />;
}

function GroupSettings({ groupId }: { groupId: string }) {
  const { t, locale } = useI18n();
  const leave = useLeaveScreen();
  const returnHome = useReturnHome();
  const call = useOpenedSpaceRpc();
  const { group, bots, loadError } = useGroup(groupId, call);
  /** What the user has changed; all else is as the group has it. */
  const [edits, setEdits] = useState<{ name?: string; botIds?: readonly string[] }>({});
  const { busy, error, run } = useBusyAction();

  const name = edits.name ?? group?.name ?? '';
  const selected = edits.botIds ?? group?.members.map(({ botId }) => botId) ?? [];
  const isValid =
    name.trim() !== '' &&
    selected.length >= GROUP_MEMBER_MIN &&
    selected.length <= GROUP_MEMBER_MAX;

  const changes = group && groupChanges(group, edits);
  const save = (whenSaved?: () => void) =>
    run(async () => {
      if (changes)
        await settleChange(call('groups/update', { groupId, ...changes }), async () => {
          const saved = (await call('groups/list')).find(({ id }) => id === groupId);
          return saved !== undefined && !groupChanges(saved, edits);
        });
      whenSaved?.();
    }, t('Could not save group'));
  useUnsavedWork(changes !== undefined && !busy, isValid ? () => save() : undefined);
  const remove = async () => {
    if (group && (await confirmDeleteGroup(group))) returnHome();
  };
  // What failed before says nothing about a group that is gone.
  const problem = group ? (error ?? loadError) : (loadError ?? error);

  return (
    <SettingsPage>
      <FormField
        title={wordFor('nameOfThing', locale)}
        placeholder={t('Group name')}
        maxLength={GROUP_NAME_MAX_LENGTH}
        returnKeyType="done"
        editable={group !== undefined && !busy}
        value={name}
        onChangeText={(typed) => setEdits({ ...edits, name: typed })}
      />
      {group && (
        <BotMemberPicker
          bots={groupCandidates(group, bots)}
          selected={selected}
          onChange={(botIds) => setEdits({ ...edits, botIds })}
          onOpenBot={({ id, name: botName }) =>
            router.navigate({ pathname: '/bot-profile', params: { botId: id, name: botName } })
          }
          disabled={busy}
        />
      )}
      {problem && <FormError>{problem}</FormError>}
      <View style={{ gap: 12 }}>
        <NativeActionButton
          label={busy ? t('Saving…') : t('Save')}
          disabled={busy || !isValid}
          onPress={() => void save(leave)}
        />
        {groupId && (
          <NativeActionButton
            label={t('Pages')}
            prominence="secondary"
            fill
            onPress={() => router.navigate({ pathname: '/pages', params: { groupId } })}
          />
        )}
        <NativeActionButton
          label={t('Delete group')}
          prominence="destructive"
          onPress={() => void remove()}
        />
      </View>
    </SettingsPage>
  );
}

/** The group and the bots around it, as the app knows them; read anew with each visit. */
function useGroup(groupId: string, call: ReturnType<typeof useOpenedSpaceRpc>) {
  const { t } = useI18n();
  const [spaceId] = useState(shownSpaceId);
  const known = useSpaceChats(spaceId);
  const { data: hasLoaded, error } = useServerRead(
    ['group', groupId],
    async () => {
      if (!groupId) return false;
      await Promise.all([call('groups/list'), call('bots/list')]);
      return true;
    },
    { failure: t('Could not load group') },
  );
  const group = known?.groups.find(({ id }) => id === groupId);
  return {
    group,
    bots: known?.bots ?? [],
    loadError: error ?? (hasLoaded && !group ? t('Group not found') : undefined),
  };
}
