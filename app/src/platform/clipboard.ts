import { setStringAsync } from 'expo-clipboard';

/** Fails when the clipboard did not take the text. */
export async function copyText(text: string): Promise<void> {
  if (!(await setStringAsync(text))) throw new Error('The clipboard did not take the text');
}

/**
 * The same for a secret. Android 13 and later show for some seconds what was copied, unless the copy is
 * marked as sensitive: the library can't do that yet.
 */
export const copySecret = copyText;
