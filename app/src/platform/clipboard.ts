import { type SetStringOptions, setStringAsync } from 'expo-clipboard';

/** Fails when the clipboard did not take the text. */
export async function copyText(text: string, options?: SetStringOptions): Promise<void> {
  if (!(await setStringAsync(text, options)))
    throw new Error('The clipboard did not take the text');
}

/** Known to the package as `scripts/patchPackages` mends it. */
const SECRET: object = { isSensitive: true };

/** The same for a secret: Android then neither shows it nor has keyboards remember it. */
export const copySecret = (text: string): Promise<void> => copyText(text, SECRET);
