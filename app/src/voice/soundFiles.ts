/*
 * Maps call cues and waiting sounds to bundled audio files. Each `require` yields the number by
 * which React Native identifies an asset, not a path or the file's contents.
 */
import type { WaitUnit } from './waitUnits';

/** The sound before or after the user's turn in a call. */
export type CallCue = 'start' | 'end';

// The bundler only includes files whose whole path is a literal.

export const cueFile = (cue: CallCue): number =>
  cue === 'start'
    ? require('../../assets/sounds/warm-start.wav')
    : require('../../assets/sounds/warm-end.wav');

/**
 * The keys must cover each `tone` of a `WaitUnit`, and the files must stay in the order of their
 * numbers, because the position selects the file.
 */
export const waitFile = ({ tone, pattern }: WaitUnit): number => {
  const files = {
    wood: [
      require('../../assets/sounds/wait-wood-01.wav'),
      require('../../assets/sounds/wait-wood-02.wav'),
      require('../../assets/sounds/wait-wood-03.wav'),
      require('../../assets/sounds/wait-wood-04.wav'),
      require('../../assets/sounds/wait-wood-05.wav'),
      require('../../assets/sounds/wait-wood-06.wav'),
      require('../../assets/sounds/wait-wood-07.wav'),
      require('../../assets/sounds/wait-wood-08.wav'),
      require('../../assets/sounds/wait-wood-09.wav'),
      require('../../assets/sounds/wait-wood-10.wav'),
    ],
    hollow: [
      require('../../assets/sounds/wait-hollow-01.wav'),
      require('../../assets/sounds/wait-hollow-02.wav'),
      require('../../assets/sounds/wait-hollow-03.wav'),
      require('../../assets/sounds/wait-hollow-04.wav'),
      require('../../assets/sounds/wait-hollow-05.wav'),
      require('../../assets/sounds/wait-hollow-06.wav'),
      require('../../assets/sounds/wait-hollow-07.wav'),
      require('../../assets/sounds/wait-hollow-08.wav'),
      require('../../assets/sounds/wait-hollow-09.wav'),
      require('../../assets/sounds/wait-hollow-10.wav'),
    ],
  };
  // Patterns count from 1: pattern 1 is index 0, and pattern 10 is index 9, the last. Other
  // numbers would give undefined.
  return files[tone][pattern - 1];
};
