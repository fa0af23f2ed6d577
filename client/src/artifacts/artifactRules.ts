import type { Artifact } from '@wemblix/schema/artifacts';
import type { MessageBlock } from '@wemblix/schema/thread';

import { matchesSearchQuery } from '../text';

export type ArtifactTarget = { botId: string } | { groupId: string };

export const artifactThreadTarget = ({
  groupId,
  botId,
}: Pick<Artifact, 'groupId' | 'botId'>): ArtifactTarget | null => {
  if (groupId) return { groupId };
  return botId ? { botId } : null;
};

/** Searches in name and description. A blank query matches every file. */
export const matchesArtifactQuery = (
  { name, description }: Pick<Artifact, 'name' | 'description'>,
  query: string,
): boolean => !query.trim() || matchesSearchQuery(query, name, description);

/**
 * Whether an image of this type can be rendered inline. SVG is excluded, since it can contain
 * scripts.
 */
export function isInlineImageMimeType(mimeType: string | null | undefined): boolean {
  const type = mimeType?.replace(/;.*/s, '').trim().toLowerCase() ?? '';
  return type.startsWith('image/') && type !== 'image/svg+xml';
}

export type InlineImageBlock = Extract<MessageBlock, { kind: 'image' }> & { artifactId: string };

export const isInlineImageBlock = (block: MessageBlock): block is InlineImageBlock =>
  block.kind === 'image' && !!block.artifactId && isInlineImageMimeType(block.mimeType);

export interface ImageSize {
  width: number;
  height: number;
}

/** Scales the image down to fit into the box. Never scales up. */
export function fitImageSize(size: ImageSize, maxWidth: number, maxHeight: number): ImageSize {
  const [width, height] = [Math.max(1, size.width), Math.max(1, size.height)];
  const scale = Math.min(1, maxWidth / width, maxHeight / height);
  const fitted = (length: number) => Math.max(1, Math.round(length * scale));
  return { width: fitted(width), height: fitted(height) };
}
