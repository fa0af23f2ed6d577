import { rpc } from '../server/procedureCall';

// A new bot asks the user for its task, unless the user has left or written by then. Only the
// latest new bot asks.

const FOCUS_PROMPT_DELAY_MS = 10_000;

/** The only bot that may ask. */
let allowedBotId: string | undefined;
/** Bots that must not ask any more. */
const canceled = new Set<string>();
let pending: { botId: string; timer: ReturnType<typeof setTimeout> } | undefined;

function promptFocus(botId: string) {
  rpc('onboarding/promptFocus', { botId }).catch(() => {});
}

function clearPending() {
  clearTimeout(pending?.timer);
  pending = undefined;
}

export function allowFocusPrompt(botId: string): void {
  allowedBotId = botId;
  canceled.delete(botId);
}

/** Lets the bot ask, immediately or after a delay in which the user may write first. */
export function scheduleFocusPrompt(botId: string, immediate: boolean): void {
  if (canceled.has(botId) || (allowedBotId && allowedBotId !== botId)) return;
  clearPending();
  if (immediate) {
    promptFocus(botId);
    return;
  }
  const timer = setTimeout(() => {
    pending = undefined;
    promptFocus(botId);
  }, FOCUS_PROMPT_DELAY_MS);
  pending = { botId, timer };
}

/** Called when the user has left the bot's chat or written in it; without an id, for all bots. */
export function cancelFocusPrompt(botId?: string): void {
  if (botId) canceled.add(botId);
  if (!botId || allowedBotId === botId) allowedBotId = undefined;
  if (!botId || pending?.botId === botId) clearPending();
}

/** Called when a bot's chat is open: no other bot may ask. */
export function focusPromptThreadActive(botId: string): void {
  for (const other of [allowedBotId, pending?.botId])
    if (other && other !== botId) cancelFocusPrompt(other);
}
