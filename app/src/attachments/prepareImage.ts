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
  /** Null if the type isn't supported. */
  mimeType: string | null;
}

/** Returns a file name for a photo; the camera provides none. */
export const photoName = ({ fileName, assetId }: Pick<ImagePickerAsset, 'fileName' | 'assetId'>) =>
  fileName || `photo-${assetId || Date.now()}.jpg`;

let manipulator: Promise<typeof import('expo-image-manipulator') | null> | undefined;

/** Resolves to null in builds without the native module: images are then sent unscaled. */
function loadImageManipulator() {
  manipulator ??= import('expo-image-manipulator').catch(() => null);
  return manipulator;
}

/** Scaling would remove the animation. */
const ANIMATED_TYPES: readonly (string | null)[] = ['image/gif', 'image/webp'];

/** Scales a large image down to the size that bots need. Returns the original if that fails. */
export async function prepareImage(image: ChosenImage): Promise<PreparedImage> {
  const { uri, name, width = 0, height = 0 } = image;
  const mimeType = inferAttachmentMimeType(name, image.mimeType);
  const unchanged = { uri, name, mimeType };
  const isLarge = width && height && Math.max(width, height) > ATTACHMENT_IMAGE_MAX_EDGE;
  if (!isLarge || ANIMATED_TYPES.includes(mimeType)) return unchanged;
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
