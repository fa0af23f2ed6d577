import { scriptJson } from '../text';

// The phone's keyboard writes into a hidden field. What changes there becomes keys, which scripts
// hand to the page of the remote screen.

export type ComputerKeyName =
  'Escape' | 'Tab' | 'ArrowLeft' | 'ArrowDown' | 'ArrowUp' | 'ArrowRight' | 'Return' | 'Backspace';

export type KeyboardCommand =
  | { type: 'key'; name: ComputerKeyName; control?: true }
  | { type: 'backspace'; count: number }
  | { type: 'text'; text: string }
  /** One character pressed together with Ctrl. */
  | { type: 'char'; text: string; control: true };

/** What to delete at the end of a text, and what to write there then. */
export interface KeyboardChange {
  /** In code points. */
  backspaces: number;
  text: string;
}

/**
 * Input methods rewrite the word that is being typed: "ni" becomes "你". An edit before another word
 * is none of them, and can't be told in keys at the end.
 */
export function computerKeyboardChanges(previous: string, next: string): KeyboardChange {
  const before = [...previous];
  const after = [...next];
  let start = 0;
  while (start < before.length && before[start] === after[start]) start += 1;
  const removed = before.slice(start);
  const added = after.slice(start);
  let same = 0;
  while (
    same < Math.min(removed.length, added.length) &&
    removed.at(-1 - same) === added.at(-1 - same)
  )
    same += 1;
  const unchangedEnd = removed.slice(removed.length - same).join('');
  if (/\s\S/.test(unchangedEnd)) return { backspaces: 0, text: '' };
  return { backspaces: removed.length, text: added.join('') };
}

/** Ctrl goes with the first key. A rewritten word is no key at all: it is written as without Ctrl. */
export function commandsForKeyboardChange(
  { backspaces, text }: KeyboardChange,
  isControl: boolean,
): KeyboardCommand[] {
  const commands: KeyboardCommand[] = [];
  let control = isControl && !(backspaces && text);
  if (backspaces && control) {
    commands.push({ type: 'key', name: 'Backspace', control: true });
    if (backspaces > 1) commands.push({ type: 'backspace', count: backspaces - 1 });
    return commands;
  }
  if (backspaces) commands.push({ type: 'backspace', count: backspaces });

  let plain = '';
  const endPlain = () => {
    if (plain) commands.push({ type: 'text', text: plain });
    plain = '';
  };
  for (const character of text.match(/\r\n|./gsu) ?? []) {
    const isReturn = /[\r\n]/.test(character);
    if (!isReturn && !control) {
      plain += character;
      continue;
    }
    endPlain();
    if (isReturn) commands.push(keyCommand('Return', control));
    else commands.push({ type: 'char', text: character, control: true });
    control = false;
  }
  endPlain();
  return commands;
}

const keyCommand = (name: ComputerKeyName, control: boolean): KeyboardCommand =>
  control ? { type: 'key', name, control } : { type: 'key', name };

/** Tells the page, before its own scripts run, that keys come from the phone. */
export const NATIVE_COMPUTER_KEYBOARD_BOOT = 'window.__wembletNativeKeys = true; true;';

export const computerKeyboardScript = (command: KeyboardCommand): string =>
  `window.wembletComputerKeyboard && window.wembletComputerKeyboard.run(${scriptJson(command)}); true;`;

export const COMPUTER_KEYBOARD_READY_MESSAGE = 'wemblet-computer-keyboard-ready';

const readyMessage = (session: string) => `${COMPUTER_KEYBOARD_READY_MESSAGE}:${session}`;

export const isComputerKeyboardReadyMessage = (message: string, session: string): boolean =>
  message === readyMessage(session);

/** Has the page tell as soon as it can take keys, for half a minute. */
export const computerKeyboardReadyProbe = (session: string): string => `(function () {
  var checks = 0;
  function check() {
    var keyboard = window.wembletComputerKeyboard;
    checks += 1;
    if (keyboard && typeof keyboard.run === 'function' && window.ReactNativeWebView)
      window.ReactNativeWebView.postMessage(${scriptJson(readyMessage(session))});
    else if (checks < 300) setTimeout(check, 100);
  }
  check();
})(); true;`;

export interface ComputerKeyboardBridge {
  /** Gives the commands to run now: none while the page is not ready, which gets them later. */
  push(command: KeyboardCommand): KeyboardCommand[];
  /** The page is ready: gives what has waited for it. */
  ready(): KeyboardCommand[];
  isReady(): boolean;
}

export function createComputerKeyboardBridge(): ComputerKeyboardBridge {
  let isReady = false;
  const queue: KeyboardCommand[] = [];
  return {
    push(command) {
      if (isReady) return [command];
      queue.push(command);
      return [];
    },
    ready() {
      isReady = true;
      return queue.splice(0);
    },
    isReady: () => isReady,
  };
}
