// Only browsers navigate without asking the app.

export const askBeforeUnload = (): (() => void) | undefined => undefined;

export const catchBrowserBack = (
  _onBack: (goOn: () => void) => boolean,
  _isForWholeScreen?: boolean,
): (() => void) | undefined => undefined;
