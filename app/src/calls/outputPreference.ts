import { deleteStored, readStored, writeStored } from '../platform/secureStore';

/** "1" if bots speak through the user's computer whenever it is available. */
export const CALL_OUTPUT_COMPUTER_KEY = 'wemblet.call-output-computer';

export const loadPrefersComputer = async (): Promise<boolean> => {
  const stored = await readStored(CALL_OUTPUT_COMPUTER_KEY).catch(() => null);
  return stored === '1';
};

export const savePrefersComputer = (prefers: boolean): Promise<void> =>
  prefers ? writeStored(CALL_OUTPUT_COMPUTER_KEY, '1') : deleteStored(CALL_OUTPUT_COMPUTER_KEY);
