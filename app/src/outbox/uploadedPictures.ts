import type { ArtifactTarget } from '@wemblix/client/artifacts';

type KeepPicture = (
  chat: ArtifactTarget,
  artifactId: string,
  mimeType: string,
  contentBase64: string,
) => void;

let keep: KeepPicture = () => {};

/** Sets the function that stores each uploaded image. Called by `shell/connectModules`. */
export function keepUploadedPictures(keepPicture: KeepPicture): void {
  keep = keepPicture;
}

export const keepUploadedPicture: KeepPicture = (...picture) => keep(...picture);
