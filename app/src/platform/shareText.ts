import { Share } from 'react-native';

/** Some browsers can't share texts. */
export const canShareText = (): boolean => true;

/** Opens the share sheet. Resolves when it closes. */
export async function shareText(message: string): Promise<void> {
  await Share.share({ message });
}
