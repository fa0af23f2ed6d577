const KEYCAP = /^[#*\d]\u{FE0F}?\u{20E3}$/u;
const EMOJI_DIGIT = /^\d\u{FE0F}$/u;
const FLAG = /^\p{Regional_Indicator}{2}$/u;
/** England, Scotland, Wales: a black flag followed by the region in tag characters. */
const REGION_FLAG =
  /^\u{1F3F4}\u{E0067}\u{E0062}(?:\u{E0065}\u{E006E}\u{E0067}|\u{E0073}\u{E0063}\u{E0074}|\u{E0077}\u{E006C}\u{E0073})\u{E007F}$/u;
const PICTURE = String.raw`(?:\p{Emoji_Modifier_Base}\u{FE0F}?\p{Emoji_Modifier}\u{FE0F}?|\p{Extended_Pictographic}\u{FE0F}?)`;

/** Compiled on first use, since it is by far the largest pattern. */
let joinedPictures: RegExp | undefined;

export function isEmojiSequence(grapheme: string): boolean {
  if (!/\p{Emoji_Presentation}|\u{FE0F}|\u{20E3}/u.test(grapheme)) return false;
  joinedPictures ??= new RegExp(`^${PICTURE}(?:\\u{200D}${PICTURE})*$`, 'u');
  return [KEYCAP, EMOJI_DIGIT, FLAG, REGION_FLAG, joinedPictures].some((form) =>
    form.test(grapheme),
  );
}
