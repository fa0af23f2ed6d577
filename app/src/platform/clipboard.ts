import { type SetStringOptions, setStringAsync } from 'expo-clipboard';

/** Rejects if the clipboard doesn't accept the text. */
export async function copyText(text: string, options?: SetStringOptions): Promise<void> {
  if (!(await setStringAsync(text, options)))
    throw new Error('The clipboard did not take the text');
}

/** An option that `patches/expo-clipboard.diff` adds. */
const SECRET: object = { isSensitive: true };

/** Marks the text as sensitive: Android hides its preview, and keyboards don't remember it. */
export const copySecret = (text: string): Promise<void> => copyText(text, SECRET);
