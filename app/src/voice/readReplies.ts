/*
 * Turns chat messages into speech, in two ways. The hook `useAutoSpeakReply` decides after each
 * relevant change whether a new reply should be spoken, and remembers the last one it handled.
 * `useSpeakMessages` serves a user's request: it queues the chosen message and those after it.
 * Failures are silent in the first case and shown in an alert in the second.
 */
import { botActivityColor } from '@wemblix/client/avatars';
import { blockText, blockTraits, memberName, speakerColorFor } from '@wemblix/client/messages';
import { errorText } from '@wemblix/client/server';
import { nextAutoSpeakAction, toUtterances } from '@wemblix/client/voice';
import { t } from '@wemblix/i18n';
import type { Bot, GroupMember } from '@wemblix/schema/bots';
import type { ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';
import { useEffect, useRef, useSyncExternalStore } from 'react';

import { confirmInAlert, showAlert } from '../platform/alerts';
import { useCallAudioBusy } from './callAudioHold';
import { dictating } from './dictating';
import { openVoiceSettings } from './openVoiceSettings';
import { type SpeechItem, speakQueue, speakText } from './speechEngine';

interface AutoSpeakProps {
  /** Undefined in groups, and until the bot has loaded. */
  bot?: Pick<Bot, 'id' | 'name' | 'color'> & Partial<Pick<Bot, 'autoSpeak'>>;
  spaceId: string | null;
  snapshot?: ThreadSnapshot;
  /** True while the snapshot comes from the device's cache. */
  showingSaved: boolean;
  /** True while the chat is focused and the app in the foreground. */
  visible: boolean;
}

/** Reads new replies aloud if `autoSpeak` is on for the bot. */
export function useAutoSpeakReply({
  bot,
  spaceId,
  snapshot,
  showingSaved,
  visible,
}: AutoSpeakProps): void {
  // The last message that was handled, and its bot. It is a ref because changing it must not cause
  // a render.
  const last = useRef<{ botId: string; messageId?: string }>(undefined);
  const isCalling = useCallAudioBusy();
  const isDictating = useSyncExternalStore(dictating.subscribe, dictating.getSnapshot);
  // The effect depends on these single values, so a new `bot` object with equal fields doesn't run
  // it again.
  const { id: botId, name, color, autoSpeak } = bot ?? {};
  const runStatus = snapshot?.run?.status;
  const messages = snapshot?.messages;
  useEffect(() => {
    if (!botId) return;
    const next = nextAutoSpeakAction({
      botId,
      autoSpeak: autoSpeak ?? false,
      isCalling,
      focused: visible && !isDictating,
      snapshotReady: messages !== undefined && !showingSaved,
      lastSpokenBotId: last.current?.botId,
      lastSpokenMessageId: last.current?.messageId,
      runStatus,
      messages: messages ?? [],
    });
    // `last` stays unchanged, so a reply that arrives during dictation, for example, is considered
    // again once the dictation ends.
    if (next.action === 'wait') return;
    const { messageId } = next;
    // Recorded before speaking, so that the next snapshot doesn't start the same reply again, even
    // if its speech fails.
    last.current = { botId, messageId };
    // Seeding only marks where the thread stands, without speaking.
    if (next.action === 'seed') return;
    const speaker = { name: name ?? '', color: botActivityColor(botId, color) };
    // The user did not start this speech, so errors are not shown.
    speakText(next.text, { botId, messageId, speaker, spaceId }).catch(() => {});
  }, [
    botId,
    name,
    color,
    autoSpeak,
    isCalling,
    isDictating,
    visible,
    showingSaved,
    messages,
    runStatus,
    spaceId,
  ]);
}

interface ReadableThread {
  visibleMessages: readonly ThreadMessage[];
  botId?: string;
  spaceId: string | null;
  members?: readonly GroupMember[];
  displayName: string;
  bots: readonly { id: string; color: string }[];
}

/**
 * Returns one item or none, so that `flatMap` drops what can't be read: messages that aren't from
 * a bot, and those without speakable text.
 */
function speechItem(message: ThreadMessage, thread: ReadableThread): SpeechItem[] {
  if (message.role !== 'bot') return [];
  const blocks = message.blocks.filter((block) => !blockTraits(block).isSilent);
  const lines = blockText({ blocks }).split('\n');
  // Trims the lines and drops blank ones: " Hi ", "" and "there" become "Hi\nthere".
  const text = lines
    .map((line) => line.trim())
    .filter(Boolean)
    .join('\n');
  // Some texts can't be spoken, e.g. a single emoji. Skip them, since they would end the queue.
  if (toUtterances(text).length === 0) return [];
  const { members, bots, displayName, spaceId } = thread;
  // The message's own bot comes first, since several bots can write in a group. The thread's bot
  // and the first member are fallbacks.
  const botId = message.botId ?? thread.botId ?? members?.[0]?.botId ?? '';
  const speaker = {
    name: memberName(members, botId) ?? displayName,
    color: speakerColorFor(bots, members, botId) ?? botActivityColor(botId),
  };
  return [{ text, botId, messageId: message.id, speaker, spaceId }];
}

/** Returns a function that reads a message and all later replies aloud. */
export const useSpeakMessages =
  (thread: ReadableThread) =>
  (message: ThreadMessage): void =>
    void speakFrom(message, thread);

async function speakFrom(message: ThreadMessage, thread: ReadableThread): Promise<void> {
  const { visibleMessages } = thread;
  const index = visibleMessages.findIndex(({ id }) => id === message.id);
  // A message that is no longer among the visible ones is read alone. Otherwise, with five
  // messages and index 2, the last three are read. Messages that arrive later are not added.
  const messages = index < 0 ? [message] : visibleMessages.slice(index);
  const items = messages.flatMap((each) => speechItem(each, thread));
  if (items.length === 0) return;
  try {
    if (await speakQueue(items)) return;
  } catch (failure) {
    return showAlert(t('Could not speak'), errorText(failure, t('Try again.')));
  }
  // Reached only if `speakQueue` resolved to false. Thrown errors have already been shown above.
  const opensSettings = await confirmInAlert({
    title: t('Could not speak'),
    message: t('Add a voice provider in Voice settings.'),
    confirm: t('Open Voice'),
  });
  if (opensSettings) openVoiceSettings();
}
