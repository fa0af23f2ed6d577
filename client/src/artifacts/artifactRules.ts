import type { Artifact } from '@wemblix/schema/artifacts';
import type { MessageBlock } from '@wemblix/schema/thread';

/** The chat that a file belongs to: a bot's or a group's. */
export type ArtifactTarget = { botId: string } | { groupId: string };

export const artifactThreadTarget = ({
  groupId,
  botId,
}: Pick<Artifact, 'groupId' | 'botId'>): ArtifactTarget | null => {
  if (groupId) return { groupId };
  return botId ? { botId } : null;
};

/** Is the file found by its name or description? A blank search finds all. */
export function matchesArtifactQuery(
  { name, description }: Pick<Artifact, 'name' | 'description'>,
  query: string,
): boolean {
  const wanted = query.trim().toLowerCase();
  return [name, description].some((text) => text?.toLowerCase().includes(wanted));
}

/** Can a picture of this type be drawn? Vector graphics may hold scripts, and are left out. */
export function isInlineImageMimeType(mimeType: string | null | undefined): boolean {
  const type = mimeType?.replace(/;.*/s, '').trim().toLowerCase() ?? '';
  return type.startsWith('image/') && type !== 'image/svg+xml';
}

export type InlineImageBlock = Extract<MessageBlock, { kind: 'image' }> & { artifactId: string };

/** A picture of a message that the app draws itself. */
export const isInlineImageBlock = (block: MessageBlock): block is InlineImageBlock =>
  block.kind === 'image' && !!block.artifactId && isInlineImageMimeType(block.mimeType);

export interface ImageSize {
  width: number;
  height: number;
}

/** The size at which a picture fits whole into a box; never larger than its own. */
export function fitImageSize(size: ImageSize, maxWidth: number, maxHeight: number): ImageSize {
  const [width, height] = [Math.max(1, size.width), Math.max(1, size.height)];
  const scale = Math.min(1, maxWidth / width, maxHeight / height);
  const fitted = (length: number) => Math.max(1, Math.round(length * scale));
  return { width: fitted(width), height: fitted(height) };
}
