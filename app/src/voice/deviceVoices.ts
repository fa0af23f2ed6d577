import { createSerialQueue, jsonFields } from '@wemblix/client/state';
import { type DeviceVoice, freeVoice, usableVoices } from '@wemblix/client/voice';
import { getActiveUiLocale, t } from '@wemblix/i18n';
import { getLocales } from 'expo-localization';

import { filesReady } from '../platform/deviceFiles';
import { type DeviceSpeech, loadDeviceSpeech } from '../platform/deviceSpeech';
import type { FilePath } from '../platform/filePath';
import { readReplacedText, replaceText } from '../platform/replacedText';

/** A JSON object that maps bot ids to voices. */
const ASSIGNMENTS: FilePath = ['documents', 'wemblet-bot-voices.json'];
// Prevents a race condition in which two bots get the same voice.
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

let speech: Promise<DeviceSpeech> | undefined;

/** Loads the device's speech synthesis once. */
export function deviceSpeech(): Promise<DeviceSpeech> {
  speech ??= loadDeviceSpeech().catch((error: unknown) => {
    speech = undefined;
    throw error;
  });
  return speech;
}

function userLocale() {
  const { languageTag, regionCode } = getLocales()[0] ?? {};
  return { languageTag: languageTag || getActiveUiLocale(), regionCode: regionCode ?? undefined };
}

/** Returns the device's offline voices for the user's language. */
export async function deviceVoices(): Promise<DeviceVoice[]> {
  const { voices } = await deviceSpeech();
  return usableVoices(await voices(), userLocale().languageTag);
}

async function readAssignments(): Promise<Readonly<Record<string, unknown>>> {
  await filesReady();
  return jsonFields(readReplacedText(ASSIGNMENTS) ?? '');
}

const assign = (assignments: Readonly<Record<string, unknown>>, botId: string, voice: string) =>
  replaceText(ASSIGNMENTS, JSON.stringify({ ...assignments, [botId]: voice }));

/** Resolves to the bot's voice, which the first call assigns, or to undefined if no voice is usable. */
export const voiceForBot = (botId: string): Promise<string | undefined> =>
  inTurn(async () => {
    const voices = await deviceVoices();
    if (voices.length === 0) return undefined;
    const { [botId]: own, ...others } = await readAssignments();
    const assigned = voices.find(({ identifier }) => identifier === own);
    if (assigned) return assigned.identifier;
    const used = new Set(Object.values(others).map(String));
    const voice = freeVoice(voices, used, botId, userLocale());
    if (voice) assign(others, botId, voice);
    return voice;
  });

export const setVoiceForBot = (botId: string, voice: string): Promise<void> =>
  inTurn(async () => assign(await readAssignments(), botId, voice));

export const voiceSampleText = (): string =>
  t("Hi, this is how I'll sound when I read replies out loud.");
