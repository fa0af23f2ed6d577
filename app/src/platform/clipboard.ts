import { setStringAsync } from 'expo-clipboard';

/** Fails when the clipboard did not take the text. */
export async function copyText(text: string): Promise<void> {
  if (!(await setStringAsync(text))) throw new Error('The clipboard did not take the text');
}
