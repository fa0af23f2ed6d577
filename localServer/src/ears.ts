/** What is heard when nobody has told the server what comes next. */
const SMALL_TALK = [
  'What is on today?',
  'Is the room booked?',
  'Order flour for next week',
  'Thank you',
];

/** After this much silence, somebody has finished speaking. */
const SILENCE_MS = 600;
const SPEECH_LEVEL = 0.01;
const INPUT_RATE = 16_000;

/** This server understands no speech. It hears that somebody speaks, and is told the words. */
export function createEars() {
  const told: string[] = [];
  let heard = 0;
  const nextWords = () => told.shift() ?? SMALL_TALK[heard++ % SMALL_TALK.length]!;

  return {
    /** The next words that anybody says to the server, one sentence each. */
    hears(...sentences: string[]) {
      told.push(...sentences);
    },
    nextWords,
    /** Follows a microphone's frames, 16 bits at 16,000 Hz; the silence is counted in sound, not in time. */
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
export type Ears = ReturnType<typeof createEars>;
