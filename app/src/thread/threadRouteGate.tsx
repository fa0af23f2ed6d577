import {
  conversationKey,
  type ThreadSpaceState,
  threadRouteSpaceOnFocus,
  threadSpaceRequest,
  threadSpaceSwitchResult,
} from '@wemblix/client/chats';
import { Redirect, router, useIsFocused, useLocalSearchParams } from 'expo-router';
import { useEffect, useLayoutEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { selectedSpaceId } from '../session/spaceSelection';
import { selectSpaceAcrossOrganizations } from '../spaces/organizationSwitching';
import { NativeActionButton } from '../ui/actionButton';
import { useSessionIdentity } from './sessionIdentity';
import { Thread } from './threadScreen';

/** The route of a conversation, with a bot or with a group. */
export function ThreadRoute() {
  const { spaceId, ...route } = useLocalSearchParams<Record<string, string>>();
  const access = useSpaceOfRoute(spaceId);
  const { botId, groupId } = route;
  if (!botId && !groupId) return <Redirect href="/" />;
  if (access !== 'ready') return <SpaceGate hasFailed={access === 'failed'} />;
  return <OpenThread route={route} />;
}

/** Has the space selected that the route names, each time that the screen comes to the front. */
function useSpaceOfRoute(spaceId: unknown): 'ready' | 'switching' | 'failed' {
  const focused = useIsFocused();
  const [space, setSpace] = useState<ThreadSpaceState>(() => ({
    focused,
    appliedFocus: focused,
    activeSpaceId: selectedSpaceId(),
    liveSpaceId: selectedSpaceId(),
    switchFailed: false,
  }));
  useLayoutEffect(() => {
    const liveSpaceId = selectedSpaceId();
    setSpace((current) => threadRouteSpaceOnFocus({ ...current, focused, liveSpaceId }));
  }, [focused]);

  const request = threadSpaceRequest(spaceId, space.activeSpaceId);
  const wantedSpaceId = focused && request.action === 'switch' ? request.spaceId : undefined;
  useEffect(() => {
    if (!wantedSpaceId) return;
    let isOvertaken = false;
    const enter = async () => {
      const switched = await selectSpaceAcrossOrganizations(wantedSpaceId).catch(() => false);
      if (isOvertaken) return;
      const result = threadSpaceSwitchResult(wantedSpaceId, switched, selectedSpaceId());
      setSpace((current) =>
        result === 'ready'
          ? { ...current, activeSpaceId: wantedSpaceId, switchFailed: false }
          : { ...current, switchFailed: true },
      );
    };
    void enter();
    return () => {
      isOvertaken = true;
    };
  }, [wantedSpaceId]);

  if (request.action === 'show') return 'ready';
  return request.action === 'unavailable' || space.switchFailed ? 'failed' : 'switching';
}

function SpaceGate({ hasFailed }: { hasFailed: boolean }) {
  const { t } = useI18n();
  const { background, foreground } = useMobileTokens();
  return (
    <View style={[styles.page, { backgroundColor: background }]}>
      {hasFailed ? (
        <>
          <Text style={{ fontSize: 16, color: foreground }}>{t('Could not switch spaces')}</Text>
          <NativeActionButton
            label={t('Return to inbox')}
            prominence="plain"
            onPress={() => router.replace('/')}
          />
        </>
      ) : (
        <ActivityIndicator color={foreground} />
      )}
    </View>
  );
}

/** Shows a conversation to the one who is signed in, and hides it while that is being changed. */
function OpenThread({ route }: { route: Partial<Record<string, string>> }) {
  const { foreground } = useMobileTokens();
  const { identity, isKnown, readyGeneration } = useSessionIdentity();
  const [shown, setShown] = useState(isKnown ? identity : undefined);
  if (isKnown && identity !== shown) setShown(identity);
  return (
    <View style={styles.fill}>
      {!isKnown && <ActivityIndicator color={foreground} style={styles.fill} />}
      {shown && (
        <View style={[styles.fill, !isKnown && styles.hidden]}>
          <Thread
            key={JSON.stringify([shown.apiBase, shown.userId, conversationKey(route)])}
            route={route}
            userId={shown.userId}
            sessionEpoch={readyGeneration}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  hidden: { display: 'none' },
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: 24 },
});
