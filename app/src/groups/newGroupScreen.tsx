/*
 * Keeps both steps of the form in one component, so the picked ids and the typed name survive
 * going back and forth. The stored selection is matched against the current bots at each render,
 * and the resulting members decide whether the user may continue and what is sent. Creation runs
 * in useGroupCreation, which stores the new group in state. An effect there then replaces this
 * screen with the chat once the screen has focus.
 */
import type { CreationAttempts } from '@wemblix/client/server';
import {
  defaultGroupName,
  GROUP_MEMBER_MAX,
  GROUP_MEMBER_MIN,
  type Group,
} from '@wemblix/schema/bots';
import { router, Stack, useIsFocused } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableColumn, useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { useSpaceChats } from '../chats/chatDirectory';
import { useServerRead } from '../server/serverRead';
import { shownSpaceId } from '../session/spaceSelection';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NativeActionButton } from '../ui/actionButton';
import { useBackPress } from '../ui/backPress';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { FormScrollView } from '../ui/formScrollView';
import { GlassIconButton } from '../ui/glass';
import { leadingHeaderEdge, trailingHeaderEdge } from '../ui/headerButtons';
import { useLeaveScreen } from '../ui/leaveScreen';
import { useSecondTapGuard } from '../ui/secondTap';
import { SheetCloseButton } from '../ui/sheet';
import { BotChipPicker, type PickableBot } from './botChipPicker';
import { createGroup } from './groupCreation';
import { GroupNameStep } from './groupNameStep';

/**
 * A shared constant keeps the array identical between renders while nothing is loaded; a literal
 * default would be a new array at each render.
 */
const NO_BOTS: readonly PickableBot[] = [];

/** Creates a group: first the user selects its members, then its name. */
export function NewGroup() {
  const { t } = useI18n();
  const { native } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const sides = useSideInsets();
  const close = useLeaveScreen();
  const { bots, create, busy, error } = useGroupCreation();
  const [isNaming, setNaming] = useState(false);
  // The close button takes the place of the back button when isNaming turns false, so a quick
  // second tap on Back would land on it and close the screen.
  const unlessSecondTap = useSecondTapGuard(isNaming);
  const [name, setName] = useState('');
  const [selected, setSelected] = useState<readonly string[]>([]);
  // Omits selected bots that have since been archived on another device.
  const members = selected.flatMap((id) => bots.find((bot) => bot.id === id) ?? []);
  // The picker gets these ids instead of the raw selection, so an archived bot doesn't count as
  // picked there either.
  const memberIds = members.map(({ id }) => id);
  // Counts the members that still exist, not the stored ids. Three picked bots of which one was
  // archived give 2, which is still enough.
  const isValid = members.length >= GROUP_MEMBER_MIN && members.length <= GROUP_MEMBER_MAX;

  // Stays on the naming step while a request is running, because its result or error belongs to
  // that step.
  const goBack = () => {
    if (!busy) setNaming(false);
  };
  // The returned isNaming is the value of this render, so it is true even when goBack has just
  // left the naming step or was ignored because of a running request. In the first step goBack
  // changes nothing and false is returned.
  useBackPress(() => {
    goBack();
    return isNaming;
  });

  const page = {
    style: { backgroundColor: native.page },
    contentContainerStyle: [readableColumn, sides, { paddingBottom: 24 + bottom }],
  };
  return (
    <>
      <Stack.Screen
        options={{
          headerBackVisible: false,
          ...leadingHeaderEdge,
          ...trailingHeaderEdge,
          headerLeft: () => (
            <View style={styles.leading}>
              {isNaming ? (
                <GlassIconButton
                  android="chevron-back"
                  accessibilityLabel={t('Back')}
                  size={30}
                  color={native.secondaryLabel}
                  fallbackStyle={{ backgroundColor: native.fillPressed }}
                  disabled={busy}
                  onPress={goBack}
                />
              ) : (
                <SheetCloseButton onPress={() => unlessSecondTap(close)} />
              )}
            </View>
          ),
          headerRight: () =>
            isNaming ? null : (
              <NativeActionButton
                label={t('Next')}
                size="compact"
                disabled={!isValid}
                style={styles.next}
                onPress={() => setNaming(true)}
              />
            ),
        }}
      />
      {isNaming ? (
        <FormScrollView {...page} keyboardDismissMode="on-drag">
          <GroupNameStep
            members={members}
            name={name}
            onChangeName={setName}
            busy={busy}
            error={error}
            onCreate={() => {
              // Checked again although Next required it, since a bot can be archived while the
              // user types. A name of spaces only trims to an empty string and gives the default,
              // such as "Bot 1, Bot 2".
              if (isValid)
                create(name.trim() || defaultGroupName(members.map((bot) => bot.name)), memberIds);
              // Too few bots are left: the user has to select another one.
              else goBack();
            }}
          />
        </FormScrollView>
      ) : (
        <BotChipPicker {...page} bots={bots} selected={memberIds} onChange={setSelected} />
      )}
    </>
  );
}

/**
 * Returns the bots of the space in which the screen was opened, and a function to create a group.
 */
function useGroupCreation() {
  const { t } = useI18n();
  const call = useOpenedSpaceRpc();
  // State holds on to the first value, so the screen keeps its space if another one is selected
  // later.
  const [spaceId] = useState(shownSpaceId);
  const { data: listed = NO_BOTS } = useServerRead<readonly PickableBot[]>(['bots/list'], () =>
    call('bots/list'),
  );
  // The directory contains a new bot before the list is refetched.
  const bots = useSpaceChats(spaceId)?.bots ?? listed;
  const { busy, error, run } = useBusyAction();
  // The same object lasts as long as the screen, so a retry after an error passes createGroup the
  // record used by the first try.
  const [attempts] = useState<CreationAttempts>({});
  const [made, setMade] = useState<Pick<Group, 'id' | 'name' | 'spaceId'>>();

  const isFocused = useIsFocused();
  // Navigation waits in an effect instead of following the request directly, because the reply may
  // arrive while another screen is on top. The effect runs again when the focus returns.
  useEffect(() => {
    // If the user has opened another screen meanwhile, the group opens when they return.
    if (!made || !isFocused) return;
    const params = { groupId: made.id, name: made.name, spaceId: made.spaceId };
    // Replacing takes the form off the stack, so going back from the chat doesn't lead to it.
    router.replace({ pathname: '/group-thread', params });
  }, [made, isFocused]);

  const create = (name: string, botIds: readonly string[]) =>
    run(async () => {
      // If createGroup rejects, made stays unset and nothing is opened.
      setMade(await createGroup(call, attempts, { name, botIds }));
      return LEAVING;
    }, t('Could not create group'));

  // Filtering here covers both sources of bots, so the picker and the member check work with the
  // same list.
  return { bots: bots.filter(({ archivedAt }) => !archivedAt), create, busy, error };
}

const styles = StyleSheet.create({
  // The title follows without a gap.
  leading: { marginEnd: 16 },
  next: { alignSelf: 'center', marginStart: 8, paddingHorizontal: 12 },
});
