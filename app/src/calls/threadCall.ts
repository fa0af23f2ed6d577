/*
 * Starts voice calls from a chat: on request, on arrival after a transfer, or from the app
 * shortcut. All three go through `begin`, and `callBot` then works out how speech can be
 * recognized and starts the call, opens the voice settings or asks for transcription. If the user
 * asks for another bot during the call, `ringBot` leaves a ring for that bot and opens its chat,
 * where the effect takes the ring and begins the call as answered.
 */
import {
  findSwitchTarget,
  loadCallCallerName,
  probeProviderTranscribe,
  resolveVoiceCallPlan,
} from '@wemblix/client/calls';
import { threadRouteId } from '@wemblix/client/chats';
import { t } from '@wemblix/i18n';
import { router, useNavigation } from 'expo-router';
import { useEffect, useRef } from 'react';

import { confirmInAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { rpcIn } from '../server/spaceCall';
import { currentSessionGeneration } from '../session/sessionToken';
import { useBusyAction } from '../ui/busyAction';
import { useLatestActions } from '../ui/latestActions';
import { holdCallAudio } from '../voice/callAudioHold';
import { openVoiceSettings } from '../voice/openVoiceSettings';
import { speechRecognizer } from '../voice/speechRecognizer';
import { loadDeviceVoiceEnabled } from '../voice/speechRoute';
import { setCallProviderTranscribe, startCall } from './callController';
import { createMicrophoneRequest } from './microphoneRequest';
import type { SwitchTarget } from './ongoingCall';
import { ringOnArrival, takeRingOnArrival } from './ringOnArrival';
import { onShortcutVoiceChat, takeShortcutVoiceChat } from './voiceChatShortcut';

interface CallableBot {
  id: string;
  name: string;
  color: string;
  avatarSet?: string | null;
}
interface CallableThread {
  /** Undefined in a group. */
  botId?: string;
  spaceId: string | null;
  readOnly: boolean;
  displayName: string;
  /** The bots to which the user can be transferred. */
  bots: readonly CallableBot[];
}

/** Calls the bot of a chat. `isStarting` is true until the call card is shown. */
export function useThreadVoiceCall(thread: CallableThread): {
  startVoiceCall: () => void;
  isStarting: boolean;
} {
  const { botId, readOnly } = thread;
  const { busy, run } = useBusyAction();
  const navigation = useNavigation();
  const isMounted = useRef(false);
  useEffect(() => {
    // Set in the effect and not as the initial value, so that it becomes true again if React
    // reruns the effect after its cleanup, as Strict Mode does.
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  const { begin } = useLatestActions({
    begin(answered = false) {
      if (!botId || readOnly) return;
      const isOpen = () => isMounted.current;
      // `latest` is declared further down. That works because this function runs only during a
      // call, long after the render has assigned it.
      const isAskedFor = (heard: string) => latest.findOther(heard);
      void run(() => callBot({ ...thread, botId }, { answered, isOpen, switchBot: isAskedFor }));
    },
  });
  const latest = useLatestActions({
    findOther(heard: string): SwitchTarget | undefined {
      const other = findSwitchTarget(heard, thread.bots);
      // Naming the current bot is not a transfer. The sentence is then sent to it like any other.
      if (!other || other.id === botId) return undefined;
      // The focus is read when `ring` runs, not when the words are matched: the user can change
      // screens while the switch is being announced.
      return { name: other.name, ring: () => ringBot(other, navigation.isFocused()) };
    },
  });

  useEffect(() => {
    if (!botId || readOnly) return;
    // A transfer goes first. If its ring is taken, a pending shortcut is not consumed here.
    if (takeRingOnArrival(botId, currentSessionGeneration())) begin(true);
    else if (takeShortcutVoiceChat(botId)) begin();
    // The event itself names no bot, so the listener begins only if the pending request can be
    // taken for this one.
    return onShortcutVoiceChat(() => takeShortcutVoiceChat(botId) && begin());
  }, [botId, readOnly, begin]);
  return { startVoiceCall: () => begin(), isStarting: busy };
}

/** Opens the chat with another bot, which then starts the call. */
function ringBot({ id: botId, name }: CallableBot, isChatFocused: boolean) {
  // Must come before the navigation, because the other chat looks for the ring as soon as its
  // effect runs.
  ringOnArrival(botId, currentSessionGeneration());
  const route = { pathname: '/thread', params: { botId, name } } as const;
  if (isChatFocused) router.replace(route);
  // The user is on another screen: keep it in the history.
  else router.push(route, { dangerouslySingular: threadRouteId });
}

interface CallStart {
  /** True if the user was transferred to this bot. */
  answered: boolean;
  /** True while the chat is open, even below another screen. */
  isOpen: () => boolean;
  switchBot: (heard: string) => SwitchTarget | undefined;
}

async function callBot(
  thread: CallableThread & { botId: string },
  { answered, isOpen, switchBot }: CallStart,
): Promise<void> {
  const { botId, spaceId, bots } = thread;
  // Read before the first wait, so that the call gets the session in which it was requested, even
  // if that changes during loading.
  const session = currentSessionGeneration();
  // Held while the plan is loaded and the call is started. The `finally` block releases it on
  // every path, including the early returns.
  const releaseAudio = holdCallAudio();
  const mayListen = createMicrophoneRequest();
  const loadVoiceStatus = () => rpcIn(spaceId)('voice/status', { purpose: 'call' });
  try {
    // Both load at the same time. If either rejects, no call starts and the `catch` block takes
    // over.
    const [plan, caller] = await Promise.all([
      resolveVoiceCallPlan({
        loadDeviceVoiceEnabled: () => loadDeviceVoiceEnabled('call'),
        dictationAvailable: () => speechRecognizer.available(mayListen),
        loadVoiceStatus,
      }),
      loadCallCallerName(() => rpc('me')),
    ]);
    // The user may have left the chat during loading. Without this check, a call or the settings
    // would open over another screen.
    if (!isOpen()) return;
    if (plan.kind === 'settings') return openVoiceSettings();
    // Not awaited, so that the audio is released and the button is no longer busy while the alert
    // is still open.
    if (plan.kind === 'dictation') return void askForTranscription();

    const botName = thread.displayName || t('Bot');
    // The list may lack this bot. The call then starts without a color and an avatar set.
    const bot = bots.find(({ id }) => id === botId);
    const callId = startCall({
      botId,
      botName,
      botColor: bot?.color,
      botAvatarSet: bot?.avatarSet,
      spaceId,
      transcribe: plan.transcribe,
      greeting: greetingOf(botName, caller, answered),
      session,
      switchBot,
      mayListen,
    });
    // The probe below is not awaited, so it doesn't delay the end of the busy state. It passes on
    // the call's ID, because its answer can arrive after this call has ended.
    if (!callId || plan.kind !== 'device') return;
    // A fallback for when the device's speech recognition fails.
    void probeProviderTranscribe(loadVoiceStatus).then(
      (isReady) => isReady && setCallProviderTranscribe(true, callId),
    );
  } catch {
    if (isOpen()) openVoiceSettings();
  } finally {
    releaseAudio();
  }
}

async function askForTranscription() {
  const opensSettings = await confirmInAlert({
    title: t('Calls need transcription'),
    message: t('Allow speech recognition in device settings, or set up transcription in Voice.'),
    confirm: t('Open Voice'),
    cancel: t('Not now'),
  });
  if (opensSettings) openVoiceSettings();
}

/**
 * For the bot Mira and the caller Sam, a transfer gives "Mira here. Hi Sam." and a normal call
 * "Hello Sam, Mira here." Without a name, only the bot introduces itself.
 */
function greetingOf(bot: string, name: string | undefined, answered: boolean): string {
  if (answered)
    return name ? t('{bot} here. Hi {name}.', { bot, name }) : t('{bot} here.', { bot });
  return name ? t('Hello {name}, {bot} here.', { name, bot }) : t('Hello, {bot} here.', { bot });
}
