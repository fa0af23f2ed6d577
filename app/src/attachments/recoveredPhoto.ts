import { type Conversation, conversationId } from '@wemblix/client/chats';
import { Image } from 'react-native';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { fileAddress, filesBelow } from '../platform/deviceFiles';
import { readStored, writeStored } from '../platform/secureStore';
import { offerToChat } from './incomingShare';
import { prepareImage } from './prepareImage';

// On devices with little memory, Android may terminate the app while the camera is open. The photo
// is then still in the cache, so the chat it was taken for is stored before the camera opens.

const CAMERA_RECORD = 'wemblet.camera_chat';

interface CameraRecord {
  chat: Conversation;
  openedAt: number;
}

/** Stores the chat while the camera is open. */
export async function whileInCamera<Result>(
  chat: Conversation,
  takePhoto: () => Promise<Result>,
): Promise<Result> {
  const record: CameraRecord = { chat, openedAt: Date.now() };
  // The record is only needed to recover a photo: don't block the camera.
  await writeStored(CAMERA_RECORD, JSON.stringify(record)).catch(() => {});
  try {
    return await takePhoto();
  } finally {
    await deleteOrEmpty(CAMERA_RECORD);
  }
}

/**
 * Recovers a photo that was taken before the app was terminated, as a share for its chat.
 * Resolves to the chat to open, or to null.
 */
export async function recoverPhoto(): Promise<Conversation | null> {
  const record = await readStored(CAMERA_RECORD).catch(() => null);
  if (!record) return null;
  await deleteOrEmpty(CAMERA_RECORD);
  const { chat, openedAt }: CameraRecord = JSON.parse(record);
  // The file is created before the camera opens and stays empty if no photo is taken.
  const photo = filesBelow(['cache', 'ImagePicker'])
    .filter(({ bytes, changedAt }) => bytes > 0 && changedAt > openedAt)
    .sort((one, other) => other.changedAt - one.changedAt)[0];
  if (!photo) return null;
  const taken = { uri: fileAddress(photo.path), name: photo.path.at(-1)! };
  const size = await Image.getSize(taken.uri).catch(() => null);
  const { uri, name, mimeType } = await prepareImage({ ...taken, ...size });
  offerToChat(conversationId(chat), [{ uri, name, mimeType: mimeType ?? undefined }]);
  return chat;
}
