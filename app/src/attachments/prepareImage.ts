import { inferAttachmentMimeType } from '@wemblix/client/attachments';
import { ATTACHMENT_IMAGE_MAX_EDGE, ATTACHMENT_IMAGE_QUALITY } from '@wemblix/schema/artifacts';
import type { ImagePickerAsset } from 'expo-image-picker';

interface ChosenImage {
  uri: string;
  name: string;
  mimeType?: string | null;
  width?: number;
  height?: number;
}

interface PreparedImage {
  uri: string;
  name: string;
  /** Null for a type that can't be attached. */
  mimeType: string | null;
}

/** The name under which a photo goes along: the phone's camera gives it none. */
export const photoName = ({ fileName, assetId }: Pick<ImagePickerAsset, 'fileName' | 'assetId'>) =>
  fileName || `photo-${assetId || Date.now()}.jpg`;

let manipulator: Promise<typeof import('expo-image-manipulator') | null> | undefined;

/** Null in a build without it: pictures then go as they are. */
function loadImageManipulator() {
  manipulator ??= import('expo-image-manipulator').catch(() => null);
  return manipulator;
}

/** These would lose what sets them apart: their movement. */
const KEPT_TYPES: readonly (string | null)[] = ['image/gif', 'image/webp'];

/** Scales a large photo down to what bots need. Whatever can't be scaled goes as it is. */
export async function prepareImage(image: ChosenImage): Promise<PreparedImage> {
  const { uri, name, width = 0, height = 0 } = image;
  const mimeType = inferAttachmentMimeType(name, image.mimeType);
  const unchanged = { uri, name, mimeType };
  const isLarge = width && height && Math.max(width, height) > ATTACHMENT_IMAGE_MAX_EDGE;
  if (!isLarge || KEPT_TYPES.includes(mimeType)) return unchanged;
  try {
    const module = await loadImageManipulator();
    if (!module) return unchanged;
    const { ImageManipulator, SaveFormat } = module;
    const isPng = mimeType === 'image/png';
    const edge = width >= height ? 'width' : 'height';
    const context = ImageManipulator.manipulate(uri).resize({ [edge]: ATTACHMENT_IMAGE_MAX_EDGE });
    const scaled = await context.renderAsync();
    const saved = await scaled.saveAsync({
      format: isPng ? SaveFormat.PNG : SaveFormat.JPEG,
      compress: ATTACHMENT_IMAGE_QUALITY,
    });
    return {
      uri: saved.uri,
      name: compressedImageName(name, isPng ? '.png' : '.jpg'),
      mimeType: isPng ? 'image/png' : 'image/jpeg',
    };
  } catch {
    return unchanged;
  }
}

const compressedImageName = (name: string, ending: string): string =>
  (name.replace(/\.[^./\\]+$/, '') || 'photo') + ending;
