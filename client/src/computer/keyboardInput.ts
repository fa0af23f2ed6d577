import { createObservableStore } from '../state';
import {
  type ComputerKeyName,
  commandsForKeyboardChange,
  computerKeyboardChanges,
  type KeyboardChange,
  type KeyboardCommand,
} from './keyboardCommands';

/** Phones report one backspace twice, as a text change and as a key press, in either order. */
const SAME_KEYSTROKE_MS = 50;

/** Converts changes of the hidden text field, and key presses, into commands. */
export function createKeyboardInput(send: (command: KeyboardCommand) => void) {
  /** Ctrl is active for the next key. */
  const control = createObservableStore(false);
  let isActive = false;
  let text = '';
  let erasedAt: number | undefined;
  /** The key press of a backspace was reported, and its text change is still expected. */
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
    /** In an empty field, a backspace is reported only as a key press. */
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
