/*
 * Renders the settings page of one bot's computer, from the problem report and live preview down
 * to the mode picker. A single session does the work: its state snapshot flows down as props,
 * while taps call methods on the session, whose next snapshot redraws the page. The route supplies
 * the bot and also goes to `useRequestedTakeover`. The fullscreen window is a sibling of the
 * settings page and is mounted only while the state is both open and watched.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import {
  type ComputerCall,
  type ComputerSession,
  type ComputerState,
  computerLabel,
  controlLabel,
  isStarting,
  offersScreenRetry,
  screenPlaceholder,
  stepToRetry,
} from '@wemblix/client/computer';
import { displayName } from '@wemblix/client/server';
import type { ComputerMode } from '@wemblix/schema/bots';
import { Stack, useLocalSearchParams, useNavigation } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useStackedSettings } from '../appearance/textScale';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';
import { SettingsPage } from '../settings/settingsPage';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';
import { repeatIfUnseen } from '../ui/busyAction';
import { ComputerControlActions } from './controlActions';
import { DiskWarning } from './diskWarning';
import { ComputerWindow } from './fullWindow';
import { ComputerMaintenanceActions } from './maintenanceMenu';
import { ComputerModePicker } from './modePicker';
import { ComputerPreview } from './preview';
import { RetryScreenButton } from './retryScreenButton';
import { type ComputerRoute, useComputerSession, useRequestedTakeover } from './takeover';

/** A bot's computer, with a live view of its desktop that the user can control. */
export function Computer() {
  const route = useLocalSearchParams() as ComputerRoute;
  // The key remounts everything below when the route switches to another bot, so hook state built
  // for one bot is not carried over to the next.
  return <ComputerOfBot key={route.botId} {...route} />;
}

function ComputerOfBot({ botId = '', ...route }: ComputerRoute) {
  const { t } = useI18n();
  // The cast bypasses the compiler, so a mismatch between this call's type and `ComputerCall`
  // would not be reported here.
  const call = useOpenedSpaceRpc() as ComputerCall;
  const { session, state } = useComputerSession(botId, call);
  useRequestedTakeover(session, route);
  const navigation = useNavigation();

  const name = displayName(route.name, t('Bot'));
  // `status` can be undefined, which is why it is read with `?.` and why the disk warning and the
  // maintenance menu are left out without it.
  const { status } = state;
  const title = computerLabel(status?.mode, name);
  const setMode = async (mode: ComputerMode) => {
    await session.setMode(mode);
    // Reads a fresh snapshot after the await. The `state` in this closure belongs to the render in
    // which the user picked the mode, so it would miss an error raised by the change.
    const { actionError } = session.getSnapshot();
    if (actionError) repeatIfUnseen(actionError);
  };
  // The disk warning compares with undefined, so a value of 0 would still show it. `isInFront`
  // reads the navigation focus and the session snapshot when it is called, not when it is created,
  // so its answer holds even if the window opened or the user left the screen after this render.
  return (
    <>
      <Stack.Screen options={{ title }} />
      <SettingsPage>
        <Problem session={session} state={state} />
        <ComputerPreview
          state={state}
          connection={session.screen}
          placeholder={screenPlaceholder(state, name)}
          onOpen={() => void session.open()}
        />
        <ControlRow session={session} state={state} label={controlLabel(status, name, botId)} />
        {status?.diskFullPercent !== undefined && (
          <DiskWarning
            percent={status.diskFullPercent}
            onDismiss={() => void session.dismissDiskWarning()}
            onCleanUp={session.cleanUpDisk}
          />
        )}
        <View>
          {status && (
            <ComputerMaintenanceActions
              botId={botId}
              status={status}
              call={call}
              isInFront={() => navigation.isFocused() && !session.getSnapshot().isOpen}
              onChange={session.refresh}
            />
          )}
          <ComputerModePicker
            value={status?.mode}
            disabled={state.isSwitching || isStarting(state)}
            onChange={(mode) => void setMode(mode)}
          />
        </View>
      </SettingsPage>
      {state.isOpen && state.isWatched && (
        <ComputerWindow session={session} state={state} title={title} botName={name} />
      )}
    </>
  );
}

interface OfComputer {
  session: ComputerSession;
  state: ComputerState;
}

/**
 * Explains what failed and offers the matching retry. A computer that didn't start gets a titled
 * block, and other failures get a single alert line with the action error or, without one, the
 * general explanation.
 */
function Problem({ session, state }: OfComputer) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const step = stepToRetry(state);
  const { actionError, status } = state;
  const explanation = t('Something went wrong while it was starting. Try again in a moment.');
  // A failed boot counts only while the computer isn't running. With step 'boot' and no status,
  // the comparison is undefined !== 'running', so the titled block shows. If the status says
  // 'running', the same step falls through to the single alert line.
  const didNotStart = step === 'boot' && status?.state !== 'running';
  const retriesScreen = offersScreenRetry(state);
  const failure = t("Couldn't start the computer");
  // Passes the failure as one string, one part per line, or false when there is nothing to say.
  // Without an action error, `filter` drops the undefined part and two lines remain. The hook has
  // to stay above the early return, because hooks must run in the same order on every render.
  useSaidAloud(didNotStart && [failure, explanation, actionError].filter(Boolean).join('\n'));
  if (!step && actionError === undefined && !retriesScreen) return null;
  // The screen retry and the step retry are independent, so both buttons can show at once. Step
  // 'takeover' opens the session again with a request for control, and any other step boots the
  // computer again.
  return (
    <View style={styles.problem}>
      {didNotStart ? (
        <View role="alert" importantForAccessibility="no" style={styles.failure}>
          <Text style={styles.failureTitle}>{failure}</Text>
          <Text style={styles.note}>{explanation}</Text>
          {actionError !== undefined && <Text style={styles.detail}>{actionError}</Text>}
        </View>
      ) : (
        (step || actionError !== undefined) && (
          <AlertText style={styles.note}>{actionError ?? explanation}</AlertText>
        )
      )}
      {retriesScreen && <RetryScreenButton session={session} />}
      {step && (
        <NativeActionButton
          label={t('Try again')}
          busy={state.isTakingControl}
          onPress={() =>
            void (step === 'takeover' ? session.open({ takeControl: true }) : session.retryBoot())
          }
        />
      )}
    </View>
  );
}

/** Shows who controls the computer, with buttons to take or release control. */
function ControlRow({ session, state, label }: OfComputer & { label: string }) {
  const styles = useThemedStyles(createStyles);
  const stacked = useStackedSettings();
  // `stackedRow` comes second in the array, so its direction and alignment override those of
  // `controlRow` when settings are stacked.
  return (
    <View style={[styles.controlRow, stacked && styles.stackedRow]}>
      <Text role="status" style={styles.holder}>
        {label}
      </Text>
      <ComputerControlActions session={session} state={state} />
    </View>
  );
}

const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    problem: { gap: 12 },
    failure: { gap: 4 },
    failureTitle: {
      ...typeScale.body,
      fontWeight: fontWeight.semibold,
      color: tokens.destructive,
    },
    note: { ...typeScale.secondary, color: native.secondaryLabel },
    detail: { ...typeScale.footnote, color: native.secondaryLabel },
    controlRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
    stackedRow: { flexDirection: 'column', alignItems: 'stretch' },
    holder: { ...typeScale.body, flexGrow: 1, color: native.label },
  });
