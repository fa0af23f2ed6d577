import { Share } from 'react-native';

/** Offers a text to other apps; resolves when the person has chosen one or turned away. */
export async function shareText(message: string): Promise<void> {
  try {
    await Share.share({ message });
  } catch (error) {
    // So a browser tells that the person turned away.
    if (Object(error).name !== 'AbortError') throw error;
  }
}
