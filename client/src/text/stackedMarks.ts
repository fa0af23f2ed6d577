/** Combining marks, and characters with the same layout: skin tones, Thai and Lao "am". */
const MARK = String.raw`[\p{M}\u{1F3FB}-\u{1F3FF}\u0E33\u0EB3]`;
const EXCESS_MARKS = new RegExp(`${MARK}(?<=${MARK}{17})`, 'gu');

/** Keeps at most 16 marks on a letter. Rendering thousands of them freezes the app for seconds. */
export const limitStackedMarks = (text: string): string => text.replace(EXCESS_MARKS, '');
