import { scriptJson } from '../text';

// The phone's keyboard writes into a hidden text field. Changes of that field are converted into
// key commands, which injected scripts run in the page of the remote screen.

export type ComputerKeyName =
  'Escape' | 'Tab' | 'ArrowLeft' | 'ArrowDown' | 'ArrowUp' | 'ArrowRight' | 'Return' | 'Backspace';

export type KeyboardCommand =
  | { type: 'key'; name: ComputerKeyName; control?: true }
  | { type: 'backspace'; count: number }
  | { type: 'text'; text: string }
  /** A single character with Ctrl. */
  | { type: 'char'; text: string; control: true };

/** Characters to delete from the end of a text, and the text to append afterwards. */
export interface KeyboardChange {
  /** Counts code points. */
  backspaces: number;
  text: string;
}

/**
 * Compares the text before and after a change. Input methods may rewrite the word that is being
 * typed, such as "ni" to "你". Edits before another word can't be expressed by keys at the end, and
 * are ignored.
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

/** Applies Ctrl to the first key only. A rewritten word isn't a keystroke, and ignores Ctrl. */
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

/** Injected before the page's own scripts: sets a flag that keys come from the app. */
export const NATIVE_COMPUTER_KEYBOARD_BOOT = 'window.__wembletNativeKeys = true; true;';

export const computerKeyboardScript = (command: KeyboardCommand): string =>
  `window.wembletComputerKeyboard && window.wembletComputerKeyboard.run(${scriptJson(command)}); true;`;

export const COMPUTER_KEYBOARD_READY_MESSAGE = 'wemblet-computer-keyboard-ready';

const readyMessage = (session: string) => `${COMPUTER_KEYBOARD_READY_MESSAGE}:${session}`;

export const isComputerKeyboardReadyMessage = (message: string, session: string): boolean =>
  message === readyMessage(session);

/** Makes the page post a message once it accepts keys. Gives up after 30 seconds. */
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
  /** Returns the commands to run now: none until the page is ready, since they are queued. */
  push(command: KeyboardCommand): KeyboardCommand[];
  /** Called when the page is ready. Returns the queued commands. */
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
