/** Default transcripts, in this order. */
const SMALL_TALK = [
  'What is on today?',
  'Is the room booked?',
  'Order flour for next week',
  'Thank you',
];

/** Silence after which a sentence is complete. */
const SILENCE_MS = 600;
const SPEECH_LEVEL = 0.01;
const INPUT_RATE = 16_000;

/** Simulates speech recognition: detects speech by its volume and returns predefined texts. */
export function createSpeechRecognizer() {
  const nextTranscripts: string[] = [];
  let defaultIndex = 0;
  const nextWords = () =>
    nextTranscripts.shift() ?? SMALL_TALK[defaultIndex++ % SMALL_TALK.length]!;

  return {
    /** Sets the next transcripts. */
    hears(...sentences: string[]) {
      nextTranscripts.push(...sentences);
    },
    nextWords,
    /**
     * Processes 16-bit audio frames at 16 kHz. Silence is measured in audio time, not in real time.
     */
    listen(on: { begin(): void; words(sentence: string): void }) {
      let isSpeaking = false;
      let silence = 0;
      return (frame: Buffer) => {
        const samples = Math.floor(frame.length / 2);
        let sum = 0;
        for (let at = 0; at < samples; at += 1) sum += (frame.readInt16LE(2 * at) / 32_768) ** 2;
        if (Math.sqrt(sum / (samples || 1)) > SPEECH_LEVEL) {
          silence = 0;
          if (!isSpeaking) on.begin();
          isSpeaking = true;
        } else if (isSpeaking) {
          silence += (samples / INPUT_RATE) * 1000;
          if (silence < SILENCE_MS) return;
          isSpeaking = false;
          on.words(nextWords());
        }
      };
    },
  };
}
export type SpeechRecognizer = ReturnType<typeof createSpeechRecognizer>;
