import type { Appearance } from '@wemblix/client/appearance';
import { createObservableStore } from '@wemblix/client/state';

import { type AlertButton, askInAlert } from '../platform/alerts';

interface SheetAction {
  text: string;
  onPress: () => void;
  style?: AlertButton<unknown>['style'];
}

export interface MessageActionSheet {
  /** Distinguishes the sheet from a previous one, which may have opened it. */
  id: number;
  actions: readonly SheetAction[];
  title?: string;
  colorScheme: Appearance;
  /** Index of the current choice, which is marked. */
  selected?: number;
}

export interface MessageActionSheetRequest extends Omit<MessageActionSheet, 'id'> {
  /** Button labels of the alerts that replace the sheet if there is no host. */
  cancel: string;
  more: string;
}

const current = createObservableStore<MessageActionSheet | undefined>(undefined);
let hasHost = false;
let presented = 0;
/** The last sheet in which an action was selected. */
let chosenFrom: MessageActionSheet | undefined;

export const getMessageActionSheet = current.getSnapshot;
export const subscribeMessageActionSheet = current.subscribe;

/** Shows a sheet from which the user selects an action. */
export function presentMessageActionSheet(request: MessageActionSheetRequest): void {
  const { cancel: _, more: __, ...sheet } = request;
  presented += 1;
  if (hasHost) current.set({ ...sheet, id: presented });
  else void showInAlerts(request, request.actions);
}

/** An alert has three buttons at most: further actions are in the next alert. */
async function showInAlerts(
  request: MessageActionSheetRequest,
  actions: readonly SheetAction[],
): Promise<void> {
  const { title = '', cancel, more } = request;
  const shown = actions.slice(0, actions.length > 3 ? 2 : 3);
  const buttons: AlertButton<(() => void) | null>[] = shown.map(({ text, onPress, style }) => ({
    text,
    style,
    answer: onPress,
  }));
  if (actions.length > 3)
    buttons.push({ text: more, answer: () => void showInAlerts(request, actions.slice(2)) });
  else if (actions.length < 3) buttons.push({ text: cancel, style: 'cancel', answer: null });
  const chosen = await askInAlert({ title, buttons: buttons as [(typeof buttons)[0]] });
  chosen?.();
}

/** Registers the component that renders the sheets. Call the returned function on unmount. */
export function mountMessageActionSheetHost(): () => void {
  hasHost = true;
  return () => {
    hasHost = false;
    current.set(undefined);
  };
}

export function dismissMessageActionSheet(sheet: MessageActionSheet): void {
  if (getMessageActionSheet() === sheet) current.set(undefined);
}

/**
 * Runs the action once the sheet has closed, since it may open another one. Ignores further taps
 * and sheets that were replaced.
 */
export async function selectMessageActionSheet(
  sheet: MessageActionSheet,
  index: number,
  close: () => Promise<void>,
): Promise<void> {
  const action = sheet.actions[index];
  if (getMessageActionSheet() !== sheet || chosenFrom === sheet || !action) return;
  chosenFrom = sheet;
  const isClosed = await close().then(
    () => true,
    () => false,
  );
  if (getMessageActionSheet() !== sheet) return;
  current.set(undefined);
  if (isClosed) action.onPress();
}
