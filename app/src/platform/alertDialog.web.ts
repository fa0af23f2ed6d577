import type { AlertContent } from './alertDialog';
import { catchBrowserBack } from './browserLeave';

/**
 * Uses the browser's `<dialog>`: it lies in the top layer and makes the rest of the page inert, so
 * a sheet below that traps the focus can't take it back.
 */
export const presentAlert = (content: AlertContent): Promise<number | null> =>
  new Promise((resolve) => {
    const { title, message, buttons, dismissible = true } = content;
    const dialog = document.createElement('dialog');
    dialog.tabIndex = -1;
    dialog.setAttribute('role', 'alertdialog');
    dialog.setAttribute('aria-labelledby', 'alert-title');
    if (message) dialog.setAttribute('aria-describedby', 'alert-message');

    const answer = (index: number | null) => {
      if (!dialog.isConnected) return;
      window.removeEventListener('keydown', captureKeys, true);
      stopCatchingBack?.();
      // After a click in the dialog, the field that regains the focus would not accept text.
      document.getSelection()?.removeAllRanges();
      // Removing an open dialog would not restore the focus.
      dialog.close();
      dialog.remove();
      resolve(index);
    };
    const stopCatchingBack = catchBrowserBack(() => {
      if (dismissible) answer(null);
      return true;
    });
    // Captured before any listener of the app: Escape must not also close the sheet below, which
    // listens for `keyup`. Ignores a key that has been held since before the alert opened.
    const captureKeys = (event: KeyboardEvent) => {
      event.stopImmediatePropagation();
      if (event.key !== 'Escape') return;
      event.preventDefault();
      if (event.repeat) return;
      const swallowRelease = (release: KeyboardEvent) => release.stopImmediatePropagation();
      window.addEventListener('keyup', swallowRelease, { capture: true, once: true });
      if (dismissible) answer(null);
    };
    window.addEventListener('keydown', captureKeys, true);
    for (const type of POINTER_EVENTS)
      dialog.addEventListener(type, (event) => event.stopPropagation());
    // Ignores the second half of a double tap on the control that opened the alert.
    const ignoreDoubleTap = (event: MouseEvent) => {
      if (event.detail > 1) event.stopImmediatePropagation();
    };
    dialog.addEventListener('click', ignoreDoubleTap, true);
    // A click on the backdrop has the dialog itself as its target.
    dialog.addEventListener('click', (event) => {
      if (dismissible && event.target === dialog) answer(null);
    });
    // Fired by ways to close other than a key, such as the back gesture.
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault();
      if (dismissible) answer(null);
    });
    dialog.addEventListener('close', () => answer(null));

    const style = document.createElement('style');
    style.textContent = STYLE;
    const body = document.createElement('div');
    body.append(textElement('h2', 'alert-title', title));
    if (message) body.append(textElement('p', 'alert-message', message));
    const row = document.createElement('footer');
    buttons.forEach((button, index) => {
      const element = document.createElement('button');
      element.type = 'button';
      element.textContent = button.text;
      if (button.style) element.className = button.style;
      element.addEventListener('click', () => answer(index));
      row.append(element);
    });
    body.append(row);
    dialog.append(style, body);
    document.body.append(dialog);
    dialog.showModal();
    // Focuses no button, since users who are still typing would press it.
    dialog.focus();
    // `showModal` has scrolled to the first button.
    dialog.scrollTop = 0;
  });

function textElement(tag: string, id: string, text: string): HTMLElement {
  const element = document.createElement(tag);
  element.id = id;
  element.dir = 'auto';
  element.textContent = text;
  return element;
}

/** The app's sheets close on any of these events outside of them. */
const POINTER_EVENTS = [
  ...['pointerdown', 'pointerup', 'mousedown', 'mouseup', 'touchstart', 'touchend'],
  ...['click', 'focusin'],
];

/** Same font stack as react-native-web's `Text`. */
const FONT = '-apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, Helvetica, Arial, sans-serif';

// The colors follow the `color-scheme` that `appearance` sets on the document.
const STYLE = `
dialog[role=alertdialog] {
  padding: 0; border: 0; outline: 0; border-radius: 14px; width: min(320px, calc(100vw - 48px));
  max-height: calc(100dvh - 48px); overflow: auto; color-scheme: light dark;
  font: 15px/1.4 ${FONT}; overflow-wrap: anywhere;
  color: light-dark(#000, #fff); background: light-dark(#fff, #1e1e1e);
  box-shadow: 0 8px 32px rgb(0 0 0 / 0.3);
}
:root[data-theme=light] dialog[role=alertdialog] { color-scheme: light }
:root[data-theme=dark] dialog[role=alertdialog] { color-scheme: dark }
dialog[role=alertdialog]::backdrop { background: rgb(0 0 0 / 0.35) }
dialog[role=alertdialog] div { padding: 20px }
dialog[role=alertdialog] h2 { margin: 0; font-size: 17px; font-weight: 600 }
dialog[role=alertdialog] p { margin: 8px 0 0; white-space: pre-wrap; user-select: text }
dialog[role=alertdialog] footer {
  display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 8px; margin-top: 20px;
}
dialog[role=alertdialog] button {
  min-height: 40px; padding: 8px 12px; border: 0; border-radius: 10px; font: inherit;
  font-weight: 600; cursor: pointer; color: light-dark(#0c64c1, #459ffe);
  background: light-dark(#7676801f, #7676803d);
}
dialog[role=alertdialog] button.cancel { font-weight: 400 }
dialog[role=alertdialog] button.destructive { color: light-dark(#ce2c31, #ff9592) }
dialog[role=alertdialog] button:focus-visible { outline: 2px solid light-dark(#6c6c70, #3b82f6) }
`;
