/**
 * Shares text through the browser's share sheet, treating a cancelled share as completed.
 */
export const canShareText = (): boolean => 'share' in navigator;

export async function shareText(text: string): Promise<void> {
  try {
    await navigator.share({ text });
  } catch (error) {
    // The user has cancelled.
    if (Object(error).name !== 'AbortError') throw error;
  }
}
