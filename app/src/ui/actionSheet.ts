import type { Appearance } from '@wemblix/client/appearance';
import { createObservableStore } from '@wemblix/client/state';

import { type AlertButton, askInAlert } from '../platform/alerts';

interface SheetAction {
  text: string;
  onPress: () => void;
  style?: AlertButton<unknown>['style'];
}

export interface MessageActionSheet {
  /** Tells it from the one before it, which may have opened it. */
  id: number;
  actions: readonly SheetAction[];
  title?: string;
  colorScheme: Appearance;
  /** The action that is in force now, which the sheet marks. */
  selected?: number;
}

export interface MessageActionSheetRequest extends Omit<MessageActionSheet, 'id'> {
  /** Buttons of the alerts that stand in for the sheet. */
  cancel: string;
  more: string;
}

const current = createObservableStore<MessageActionSheet | undefined>(undefined);
let hasHost = false;
let presented = 0;
/** The last sheet of which an action was pressed. */
let chosenFrom: MessageActionSheet | undefined;

export const getMessageActionSheet = current.getSnapshot;
export const subscribeMessageActionSheet = current.subscribe;

/** Lets the user pick one of several actions. */
export function presentMessageActionSheet(request: MessageActionSheetRequest): void {
  const { cancel: _, more: __, ...sheet } = request;
  presented += 1;
  if (hasHost) current.set({ ...sheet, id: presented });
  else void askInAlerts(request, request.actions);
}

/** An alert has room for three buttons: what is more follows in the next one. */
async function askInAlerts(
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
    buttons.push({ text: more, answer: () => void askInAlerts(request, actions.slice(2)) });
  else if (actions.length < 3) buttons.push({ text: cancel, style: 'cancel', answer: null });
  const chosen = await askInAlert({ title, buttons: buttons as [(typeof buttons)[0]] });
  chosen?.();
}

/** For whoever draws the sheets. Call the returned function when it goes away. */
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
 * Runs the action once the sheet has closed, so that it can open the next one. A second tap
 * meanwhile does nothing, nor does a sheet that was replaced.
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
