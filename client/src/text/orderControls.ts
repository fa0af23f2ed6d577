/** Invisible characters that change the order in which other characters are rendered. */
const ORDER_CONTROLS = /[\u202A-\u202E\u2066-\u2069]/g;

/** Makes such characters visible, so that a command is shown in the order in which it runs. */
export const revealOrderControls = (text: string): string =>
  text.replace(
    ORDER_CONTROLS,
    (control) => `[U+${control.charCodeAt(0).toString(16).toUpperCase()}]`,
  );
