import { type ArtifactWithContent, artifactPreviewKind } from '@wemblix/schema/artifacts';

import { bytesOfBase64, truncatePlainText } from '../text';

/** What a screen shows of a file. Texts come along, everything else is read from the file. */
export type ArtifactPreview =
  | { kind: 'html' | 'markdown' | 'text'; text: string }
  | { kind: 'pdf' | 'image' | 'video' | 'none' };

/** A longer text would keep a phone busy for seconds. A page that was cut would not work. */
const MAX_TEXT_LENGTH = 100_000;
/** At most three bytes make a unit of text: these hold one more than is shown. */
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
