/** Nobody sees them, and they turn the order around in which the characters behind them are read. */
const ORDER_CONTROLS = /[\u202A-\u202E\u2066-\u2069]/g;

/** Shows such characters by their code: what will run reads as it is. */
export const revealOrderControls = (text: string): string =>
  text.replace(
    ORDER_CONTROLS,
    (control) => `[U+${control.charCodeAt(0).toString(16).toUpperCase()}]`,
  );
