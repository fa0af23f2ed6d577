import { createObservableStore } from '../state';
import {
  type ComputerKeyName,
  commandsForKeyboardChange,
  computerKeyboardChanges,
  type KeyboardChange,
  type KeyboardCommand,
} from './keyboardCommands';

/** A phone reports one backspace as a change of the text and as a key, in either order. */
const SAME_KEYSTROKE_MS = 50;

/** Follows the hidden field that the phone's keyboard writes into, and the keys beside it. */
export function createKeyboardInput(send: (command: KeyboardCommand) => void) {
  /** Whether Ctrl is held down for the next key. */
  const control = createObservableStore(false);
  let isActive = false;
  let text = '';
  let erasedAt: number | undefined;
  /** A key has told of a backspace whose change of the text is still to come. */
  let isKeyAhead = false;

  function sendAll(commands: readonly KeyboardCommand[]) {
    if (!isActive) return;
    for (const command of commands) send(command);
    if (commands.some((command) => 'control' in command && command.control)) control.set(false);
  }
  const sendChange = (change: KeyboardChange) =>
    sendAll(commandsForKeyboardChange(change, control.getSnapshot()));

  return {
    control,
    setActive(active: boolean) {
      isActive = active;
    },
    text: () => text,
    changeText(next: string, now = Date.now()) {
      const change = computerKeyboardChanges(text, next);
      text = next;
      if (change.backspaces) erasedAt = isKeyAhead ? undefined : now;
      isKeyAhead = false;
      sendChange(change);
    },
    /** In an empty field nothing can change: there the key is all that tells of a backspace. */
    pressBackspace(now = Date.now()) {
      const isSent = erasedAt !== undefined && now - erasedAt < SAME_KEYSTROKE_MS;
      erasedAt = undefined;
      if (isSent) return;
      isKeyAhead = text !== '';
      if (!isKeyAhead) sendChange({ backspaces: 1, text: '' });
    },
    pressKey(name: ComputerKeyName) {
      sendAll([
        control.getSnapshot() ? { type: 'key', name, control: true } : { type: 'key', name },
      ]);
    },
  };
}
export type KeyboardInput = ReturnType<typeof createKeyboardInput>;
