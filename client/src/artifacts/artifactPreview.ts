import { type ArtifactWithContent, artifactPreviewKind } from '@wemblix/schema/artifacts';

import { bytesOfBase64, truncatePlainText } from '../text';

/**
 * The preview of a file. Only text content is included; other kinds are read from the file itself.
 */
export type ArtifactPreview =
  | { kind: 'html' | 'markdown' | 'text'; text: string }
  | { kind: 'pdf' | 'image' | 'video' | 'none' };

/**
 * Longer texts would block a phone for seconds. HTML is never cut, since a partial page would not
 * work.
 */
const MAX_TEXT_LENGTH = 100_000;
/** Only the blocks near the screen are rendered. */
const MAX_MARKDOWN_LENGTH = 500_000;

export function computePreview({
  mimeType,
  contentBase64,
}: Pick<ArtifactWithContent, 'mimeType' | 'contentBase64'>): ArtifactPreview {
  const kind = artifactPreviewKind(mimeType);
  if (kind === 'html') return { kind, text: decodedText(contentBase64) };
  if (kind !== 'markdown' && kind !== 'text') return { kind };
  const maxLength = kind === 'markdown' ? MAX_MARKDOWN_LENGTH : MAX_TEXT_LENGTH;
  // Enough base64 for one more than the maximum length, at up to three bytes per UTF-16 code unit.
  const text = decodedText(contentBase64.slice(0, 4 * (maxLength + 1)));
  const shown = truncatePlainText(text, Math.min(maxLength, endOfLongBlock(text)));
  return { kind, text: shown === text ? text : `${shown}\n…` };
}

/** A blank line between two blocks. A list can continue after one. */
const BLOCK_END = /\n\r?\n(?![ \t\r\n]|[-+*] |\d+[.)] )|$/g;

/**
 * Returns where to cut a text with a very long list, table or paragraph, since each is rendered as a
 * whole.
 */
function endOfLongBlock(text: string): number {
  let start = 0;
  for (const { index } of text.matchAll(BLOCK_END)) {
    if (index - start > MAX_TEXT_LENGTH) return start + MAX_TEXT_LENGTH;
    start = index;
  }
  return text.length;
}

const decodedText = (base64: string): string => new TextDecoder().decode(bytesOfBase64(base64));
