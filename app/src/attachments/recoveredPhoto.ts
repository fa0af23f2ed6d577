import type { Conversation } from '@wemblix/client/chats';
import { Image } from 'react-native';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { fileAddress, filesBelow } from '../platform/deviceFiles';
import { readStored, writeStored } from '../platform/secureStore';
import { offerToNextChat } from './incomingShare';
import { prepareImage } from './prepareImage';

// A phone with little memory ends the app behind its camera, and nobody is told of the photo. It lies
// where the camera was to put it; the next start has to know the chat that it was taken for.

const CAMERA_RECORD = 'wemblet.camera_chat';

interface CameraRecord {
  chat: Conversation;
  openedAt: number;
}

/** Keeps in mind for which chat the camera is open. */
export async function whileInCamera<Result>(
  chat: Conversation,
  takePhoto: () => Promise<Result>,
): Promise<Result> {
  const record: CameraRecord = { chat, openedAt: Date.now() };
  // Without it a photo can get lost, which is no reason to take none.
  await writeStored(CAMERA_RECORD, JSON.stringify(record)).catch(() => {});
  try {
    return await takePhoto();
  } finally {
    await deleteOrEmpty(CAMERA_RECORD);
  }
}

/**
 * Hands a photo that the app was ended for to the chat that is opened next, and says which one that
 * has to be. Null when there is none.
 */
export async function recoverPhoto(): Promise<Conversation | null> {
  const record = await readStored(CAMERA_RECORD).catch(() => null);
  if (!record) return null;
  await deleteOrEmpty(CAMERA_RECORD);
  const { chat, openedAt }: CameraRecord = JSON.parse(record);
  // The file is made before the camera opens, and stays empty when no photo is taken.
  const photo = filesBelow(['cache', 'ImagePicker'])
    .filter(({ bytes, changedAt }) => bytes > 0 && changedAt > openedAt)
    .sort((one, other) => other.changedAt - one.changedAt)[0];
  if (!photo) return null;
  const taken = { uri: fileAddress(photo.path), name: photo.path.at(-1)! };
  const size = await Image.getSize(taken.uri).catch(() => null);
  const { uri, name, mimeType } = await prepareImage({ ...taken, ...size });
  offerToNextChat([{ uri, name, mimeType: mimeType ?? undefined }]);
  return chat;
}
