/** Sample rate of synthesized speech, in hertz. */
export const HUM_RATE = 24_000;
const SECONDS_PER_LETTER = 0.05;

/** Pitch of a voice, in hertz. */
const pitchOf = (voiceId: string) =>
  140 + ([...voiceId].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 8) * 18;

/** Simulates speech synthesis: a hum whose length and syllables depend on the text. */
export function hum(text: string, voiceId = ''): Int16Array {
  const pitch = pitchOf(voiceId);
  const length = Math.round(Math.max(4, text.length) * SECONDS_PER_LETTER * HUM_RATE);
  return Int16Array.from({ length }, (_, at) => {
    const seconds = at / HUM_RATE;
    const syllable = Math.abs(Math.sin((Math.PI * seconds) / (4 * SECONDS_PER_LETTER)));
    const phase = 2 * Math.PI * pitch * seconds;
    return 6000 * syllable * (Math.sin(phase) + 0.4 * Math.sin(2 * phase));
  });
}
