import type { ArtifactTarget } from '@wemblix/client/artifacts';

type KeepPicture = (
  chat: ArtifactTarget,
  artifactId: string,
  mimeType: string,
  contentBase64: string,
) => void;

let keep: KeepPicture = () => {};

/** Hands on each picture that the server has got; `shell/connectRooms` says where to. */
export function keepUploadedPictures(keepPicture: KeepPicture): void {
  keep = keepPicture;
}

export const keepUploadedPicture: KeepPicture = (...picture) => keep(...picture);
