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
/**
 * Enough base64 for one more than the maximum length, at up to three bytes per UTF-16 code unit.
 */
const MAX_TEXT_BASE64_LENGTH = 4 * (MAX_TEXT_LENGTH + 1);

export function computePreview({
  mimeType,
  contentBase64,
}: Pick<ArtifactWithContent, 'mimeType' | 'contentBase64'>): ArtifactPreview {
  const kind = artifactPreviewKind(mimeType);
  if (kind === 'html') return { kind, text: decodedText(contentBase64) };
  if (kind !== 'markdown' && kind !== 'text') return { kind };
  const text = decodedText(contentBase64.slice(0, MAX_TEXT_BASE64_LENGTH));
  const shown = truncatePlainText(text, MAX_TEXT_LENGTH);
  return { kind, text: shown === text ? text : `${shown}\n…` };
}

const decodedText = (base64: string): string => new TextDecoder().decode(bytesOfBase64(base64));
