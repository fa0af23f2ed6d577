/*
 * Edits a group from a draft that is compared with the saved name and members. The group comes
 * from the chat directory of its space, while a server read refreshes that data and reports
 * failures. The editor decides whether saving is possible, runs the save and leaves the screen.
 * Deleting uses the same way out, but returns to the inbox because the chat below belongs to the
 * deleted group.
 */
import { isSameValue } from '@wemblix/client/state';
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
import { useDraft, useEditor } from '../ui/editor';
import { FormField } from '../ui/formField';
import { returnHome } from '../ui/leaveScreen';
import { FormError } from '../ui/settingsRows';
import { groupCandidates } from './groupMembers';
import { BotMemberPicker } from './memberPicker';

/** Edits the name and the members of a group. */
export function GroupSettingsScreen() {
  const { groupId = '' } = useLocalSearchParams<{ groupId?: string }>();
  // The key remounts the settings for another group, so that the draft of one group can't end up
  // in another.
  return <GroupSettings key={groupId} groupId={groupId} />;
}

function GroupSettings({ groupId }: { groupId: string }) {
  const { t, locale } = useI18n();
  const call = useOpenedSpaceRpc();
  const { group, bots, loadError } = useGroup(groupId, call);
  // Empty until the group is known. `canSave` requires the group, so these placeholders can't be
  // saved.
  const saved = {
    name: group?.name ?? '',
    botIds: group?.members.map(({ botId }) => botId) ?? [],
  };
  const [name, setName] = useDraft(saved.name);
  const [botIds, setBotIds] = useDraft(saved.botIds);
  // Compared and saved without surrounding spaces: `' Landing '` is no change if the saved name is
  // `'Landing'`.
  const draft = { name: name.trim(), botIds };

  const { busy, canSave, error, saveAndLeave, leave } = useEditor({
    draft,
    saved,
    canSave:
      group !== undefined &&
      draft.name !== '' &&
      botIds.length >= GROUP_MEMBER_MIN &&
      botIds.length <= GROUP_MEMBER_MAX,
    // If only the members changed, this sends `groupId` and `botIds`. A new order of the same
    // members counts as a change. If nothing changed, no request is made.
    async save() {
      // Omits unchanged fields, since others may change them at the same time.
      const changes = {
        ...(draft.name !== saved.name && { name: draft.name }),
        ...(!isSameValue(botIds, saved.botIds) && { botIds }),
      };
      if (Object.keys(changes).length > 0) await call('groups/update', { groupId, ...changes });
    },
    failure: t('Could not save group'),
  });
  const remove = async () => {
    // Does nothing before the group has loaded, and stays on the screen if `confirmDeleteGroup`
    // doesn't report success.
    if (group && (await confirmDeleteGroup(group))) leave(returnHome);
  };
  // An error of the editor takes precedence, but only while the group exists. Otherwise the reason
  // why it couldn't be loaded is shown.
  const problem = (group && error) ?? loadError;

  return (
    <SettingsPage>
      <FormField
        title={wordFor('nameOfThing', locale)}
        placeholder={t('Group name')}
        maxLength={GROUP_NAME_MAX_LENGTH}
        returnKeyType="done"
        editable={group !== undefined && !busy}
        value={name}
        onChangeText={setName}
      />
      {group && (
        <BotMemberPicker
          bots={groupCandidates(group, bots)}
          selected={botIds}
          onChange={setBotIds}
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
          disabled={!canSave}
          onPress={() => void saveAndLeave()}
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

/** Returns the group and the bots of its space, and refetches them on focus. */
function useGroup(groupId: string, call: ReturnType<typeof useOpenedSpaceRpc>) {
  const { t } = useI18n();
  // `shownSpaceId` is passed as an initializer, so it runs only for the first render. The screen
  // keeps to that space even if another one is selected later.
  const [spaceId] = useState(shownSpaceId);
  const known = useSpaceChats(spaceId);
  const { data: hasLoaded, error } = useServerRead(
    ['group', groupId],
    async () => {
      // The results aren't used here, because the group and bots are taken from `useSpaceChats`.
      // The returned `true` only marks that both lists have arrived.
      await Promise.all([call('groups/list'), call('bots/list')]);
      return true;
    },
    { failure: t('Could not load group'), enabled: groupId !== '' },
  );
  const group = known?.groups.find(({ id }) => id === groupId);
  // A missing group is an error only after loading. Before that, it may simply not have arrived
  // yet.
  return {
    group,
    bots: known?.bots ?? [],
    loadError: error ?? (hasLoaded && !group ? t('Group not found') : undefined),
  };
}
