import { rpc } from '../server/procedureCall';

// A new bot asks its user what it should do, unless the user has gone on by then. One bot at a time:
// the one that was made last.

const FOCUS_PROMPT_DELAY_MS = 10_000;

/** The one bot that may still ask. */
let allowedBotId: string | undefined;
/** Bots that must not ask any more. */
const cancelled = new Set<string>();
let waiting: { botId: string; timer: ReturnType<typeof setTimeout> } | undefined;

function promptFocus(botId: string) {
  rpc('onboarding/promptFocus', { botId }).catch(() => {});
}

function stopWaiting() {
  clearTimeout(waiting?.timer);
  waiting = undefined;
}

export function allowFocusPrompt(botId: string): void {
  allowedBotId = botId;
  cancelled.delete(botId);
}

/** Has the bot ask: at once, or after a moment in which the user may begin by themselves. */
export function scheduleFocusPrompt(botId: string, immediate: boolean): void {
  if (cancelled.has(botId) || (allowedBotId && allowedBotId !== botId)) return;
  stopWaiting();
  if (immediate) {
    promptFocus(botId);
    return;
  }
  const timer = setTimeout(() => {
    waiting = undefined;
    promptFocus(botId);
  }, FOCUS_PROMPT_DELAY_MS);
  waiting = { botId, timer };
}

/** The user has left this bot's chat or written in it; without an id, is in no bot's chat. */
export function cancelFocusPrompt(botId?: string): void {
  if (botId) cancelled.add(botId);
  if (!botId || allowedBotId === botId) allowedBotId = undefined;
  if (!botId || waiting?.botId === botId) stopWaiting();
}

/** The user is in this bot's chat: no other one asks. */
export function focusPromptThreadActive(botId: string): void {
  for (const other of [allowedBotId, waiting?.botId])
    if (other && other !== botId) cancelFocusPrompt(other);
}
