/** Accents, and what is laid out like them: skin tones and the Thai and Lao "am". */
const MARK = String.raw`[\p{M}\u{1F3FB}-\u{1F3FF}\u0E33\u0EB3]`;
const EXCESS_MARKS = new RegExp(`${MARK}(?<=${MARK}{17})`, 'gu');

/** Leaves at most 16 marks on a letter: the layout of thousands freezes the app for seconds. */
export const limitStackedMarks = (text: string): string => text.replace(EXCESS_MARKS, '');
