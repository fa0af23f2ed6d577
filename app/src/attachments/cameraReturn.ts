import type { Conversation } from '@wemblix/client/chats';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { readStored, writeStored } from '../platform/secureStore';
import { offerToNextChat } from './incomingShare';
import { photoName, prepareImage } from './prepareImage';

// A phone with little memory ends the app behind its camera. The photo then waits with the system
// for the next start, which has to know the chat that it was taken for.

const CHAT_RECORD = 'wemblet.camera_chat';

/** Keeps in mind for which chat the camera is open. */
export async function whileInCamera<Result>(
  chat: Conversation,
  takePhoto: () => Promise<Result>,
): Promise<Result> {
  // Without it a photo can get lost, which is no reason to take none.
  await writeStored(CHAT_RECORD, JSON.stringify(chat)).catch(() => {});
  try {
    return await takePhoto();
  } finally {
    await deleteOrEmpty(CHAT_RECORD);
  }
}

/**
 * Hands a photo that the app was ended for to the chat that is opened next, and says which one that
 * has to be. Null when there is none.
 */
export async function recoverPhoto(): Promise<Conversation | null> {
  const chat = await readStored(CHAT_RECORD).catch(() => null);
  if (!chat) return null;
  await deleteOrEmpty(CHAT_RECORD);
  const { getPendingResultAsync } = await import('expo-image-picker');
  const result = await getPendingResultAsync();
  const photo = result && 'assets' in result && result.assets?.[0];
  if (!photo) return null;
  const { uri, name, mimeType } = await prepareImage({ ...photo, name: photoName(photo) });
  offerToNextChat([{ uri, name, mimeType: mimeType ?? undefined }]);
  return JSON.parse(chat);
}
