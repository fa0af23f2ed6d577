import { deleteStored, readStored, writeStored } from '../platform/secureStore';

/** "1" has bots speak from the user's computer whenever that is offered. */
export const CALL_OUTPUT_COMPUTER_KEY = 'wemblet.call-output-computer';

export const loadPrefersComputer = async (): Promise<boolean> => {
  const stored = await readStored(CALL_OUTPUT_COMPUTER_KEY).catch(() => null);
  return stored === '1';
};

export const savePrefersComputer = (prefers: boolean): Promise<void> =>
  prefers ? writeStored(CALL_OUTPUT_COMPUTER_KEY, '1') : deleteStored(CALL_OUTPUT_COMPUTER_KEY);
