const RATE = 8000;
/** In hertz, a third of a second each. */
const TUNE = [392, 523, 659, 784, 659, 784, 1047, 784, 659, 523, 392, 523];

/** A little tune, as a WAV file. */
export function recordingBase64(): string {
  const perNote = Math.round(RATE / 3);
  const samples = Int16Array.from({ length: TUNE.length * perNote }, (_, at) => {
    const inNote = (at % perNote) / perNote;
    const pitch = TUNE[Math.floor(at / perNote)]!;
    return 9000 * (1 - inNote) * Math.sin((2 * Math.PI * pitch * at) / RATE);
  });
  const header = Buffer.alloc(44);
  header.write('RIFF');
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(RATE, 24);
  header.writeUInt32LE(2 * RATE, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([header, Buffer.from(samples.buffer)]).toString('base64');
}
