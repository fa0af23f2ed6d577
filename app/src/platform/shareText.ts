import { Share } from 'react-native';

/** Not every browser hands texts to other apps. */
export const canShareText = (): boolean => true;

/** Offers a text to other apps; resolves when the person has chosen one or turned away. */
export async function shareText(message: string): Promise<void> {
  await Share.share({ message });
}
