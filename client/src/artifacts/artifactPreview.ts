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

/**
 * A block of code, or a blank line between two other blocks. A list can continue after one. Matches code line by
 * line, since Hermes takes quadratic time for `[\s\S]*?`.
 */
const CODE_OR_BREAK =
  /^(`{3,}|~{3,})[^`\n]*(?:\n(?! {0,3}\1[`~]*[ \t]*$)[^\n]*)*\n?[^\n]*|\n\r?\n(?![ \t\r\n]|[-+*] |\d+[.)] )/gm;

/**
 * Returns where to cut a text with a very long list, table, paragraph or block of code, since each is rendered as a
 * whole.
 */
function endOfLongBlock(text: string): number {
  let start = 0;
  for (const { 0: codeOrBreak, index } of text.matchAll(CODE_OR_BREAK))
    for (const end of [index, index + codeOrBreak.length]) {
      if (end - start > MAX_TEXT_LENGTH) return start + MAX_TEXT_LENGTH;
      start = end;
    }
  return start + MAX_TEXT_LENGTH;
}

const decodedText = (base64: string): string => new TextDecoder().decode(bytesOfBase64(base64));
