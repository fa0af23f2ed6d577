/*
 * Builds file names from ids and display names, with the extension taken from the MIME type. A
 * shared name loses its extension, is sanitized code point by code point, stripped at both ends,
 * cut at a grapheme boundary, and then gets the extension back.
 */
import { collectGraphemes } from 'unicode-segmenter/grapheme';

import { attachmentExtensionForMimeType } from '../attachments';
import { isEmojiSequence } from './emojiSequence';

/**
 * In UTF-16 code units, not counting the extension.
 */
const MAX_SHARE_NAME_LENGTH = 80;
const NAMELESS = 'attachment';

export const artifactCacheFileName = (artifactId: string, mimeType: string): string =>
  (artifactId.replace(/[^\w-]/g, '_') || NAMELESS) + attachmentExtensionForMimeType(mimeType);

/**
 * The file name for sharing with other apps: readable in any script, and valid on any file system.
 */
export function artifactShareFileName(displayName: string, mimeType: string): string {
  const extension = attachmentExtensionForMimeType(mimeType);
  const trimmed = displayName.trim();
  const hasExtension = extension && trimmed.toLowerCase().endsWith(extension);
  // The final replacement must follow the cut, which can leave a joiner at the end that had a
  // letter after it before.
  const name = cutToWholeCharacters(
    withSafeCharacters(hasExtension ? trimmed.slice(0, -extension.length) : trimmed)
      .replace(/^\.+/, '')
      .replace(/^_+|_+$/g, ''),
  ).replace(/[\u{200C}\u{200D}]\p{M}*$/u, '');
  const saysNothing = /^[\p{M}._\u{200C}\u{200D}]*$/u.test(name);
  return (saysNothing ? NAMELESS : name) + extension;
}

function cutToWholeCharacters(name: string): string {
  if (name.length <= MAX_SHARE_NAME_LENGTH) return name;
  let end = 0;
  for (const character of collectGraphemes(name)) {
    if (end + character.length > MAX_SHARE_NAME_LENGTH) break;
    end += character.length;
  }
  return name.slice(0, end);
}

/** A placeholder for replaced characters. No sanitized name contains a slash. */
const REPLACED = '/';

function withSafeCharacters(name: string): string {
  // Emoji are recognized as whole graphemes, but neighbors are compared by code point, so each
  // point carries the result for its grapheme.
  const points = collectGraphemes(name).flatMap((grapheme) => {
    const isEmoji = isEmojiSequence(grapheme);
    return [...grapheme].map((point) => ({ point, isEmoji }));
  });
  // Only replaced characters collapse: "a / b" becomes "a_b", while "a__b" keeps both underscores.
  return points
    .map(({ point, isEmoji }, place) =>
      isEmoji ? point : safePoint(point, points[place - 1]?.point, points[place + 1]?.point),
    )
    .join('')
    .replace(/\/+/g, '_');
}

const VARIATION_SELECTOR = /^[\u{FE00}-\u{FE0F}\u{E0100}-\u{E01EF}]$/u;

/**
 * Returns the point itself, an empty string to drop it, or the placeholder. At either end of the
 * name the missing neighbor is empty and never counts as a letter.
 */
function safePoint(point: string, previous = '', next = ''): string {
  // Outside of an emoji, these only select emoji or text presentation.
  if (/^[\u{FE0E}\u{FE0F}\u{20E3}]$/u.test(point))
    return point !== '\u{20E3}' && /^\d$/.test(previous) ? point : '';
  if (VARIATION_SELECTOR.test(point) && !/^[\p{L}\p{N}]$/u.test(previous)) return '';
  // Persian and Indic words need zero-width joiners between letters.
  const isKept = /^[\u{200C}\u{200D}]$/u.test(point)
    ? isJoinable(previous) && isJoinable(next)
    : /^[\p{L}\p{M}\p{N}._-]$/u.test(point);
  return isKept ? point : REPLACED;
}

/**
 * Variation selectors and the keycap are marks in Unicode too, so they are excluded explicitly.
 */
const isJoinable = (point: string) =>
  /^[\p{L}\p{M}]$/u.test(point) && point !== '\u{20E3}' && !VARIATION_SELECTOR.test(point);
