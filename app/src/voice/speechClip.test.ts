/*
 * Plays speech clips on a soundless player with fake timers, so that timeouts of minutes pass at
 * once. `begin` starts a clip; a test then reports statuses to its player, advances the clock, and
 * checks the outcome, the player's calls and the files left in the cache. The cache is not reset
 * between tests: `other.mp3`, written by the second test, is expected by the table after it, so
 * they must run in this order.
 */
import { AppState } from 'react-native';

import { filesBelow, writeText } from '../platform/deviceFiles';
import { holdCallAudio } from './callAudioHold';
import { createHostedSession, playSpeechClip, speechClipType } from './speechClip';
import { players } from './testing/soundlessPlayer';

// Jest hoists this call above the imports, so the factory has to `require` the fake. It is the
// same module as the one imported above, so `players` lists the players created here.
jest.mock('../platform/audioPlayer', () => require('./testing/soundlessPlayer'));
// The inner function stands for the one that ends the use of audio, which `playSpeechClip` awaits
// in its `finally`.
jest.mock('../platform/audioMode', () => ({ beginAudioUse: async () => async () => {} }));
jest.useFakeTimers();

const bytes = (text: string) => new TextEncoder().encode(text);
const files = () => filesBelow(['cache']).map(({ path }) => path.join('/'));

/**
 * Records the outcome as a string, so that a test can see that a clip has not settled yet. Since
 * both callbacks are handled, `played` resolves even if the clip fails.
 */
async function begin() {
  const ending = new AbortController();
  const session = createHostedSession(ending.signal);
  let outcome = 'plays';
  const played = playSpeechClip(bytes('clip'), session).then(
    () => {
      outcome = 'ended';
    },
    (error) => {
      outcome = error.message;
    },
  );
  // Lets the pending promises settle, so that the player exists and has been told to play.
  await jest.advanceTimersByTimeAsync(0);
  return { ending, session, played, player: players.at(-1)!, outcome: () => outcome };
}

test('detects the type of a clip from its first bytes', () => {
  expect(speechClipType(bytes('RIFF1234WAVEfmt')).extension).toBe('wav');
  // The second has only 11 bytes: `subarray` stops at the end of the data and yields `WAV`, which
  // is not enough.
  for (const other of ['RIFF1234AVI ', 'RIFF1234WAV', 'ID3'])
    expect(speechClipType(bytes(other))).toEqual({ mimeType: 'audio/mpeg', extension: 'mp3' });
});

test('deletes clips left over from an earlier run, and its own after playing', async () => {
  writeText(['cache', 'wemblet-voice-1.mp3'], 'left');
  writeText(['cache', 'other.mp3'], 'kept');
  const { player, played } = await begin();
  // The name holds `Date.now()`, so three or more digits tell the new file from the leftover with
  // its single `1`. The cleanup has to run before the new file is written, or it would go too.
  expect(files()).toEqual(['cache/other.mp3', expect.stringMatching(/wemblet-voice-\d{3,}\.mp3$/)]);
  player.report({ ended: true });
  await played;
  expect(files()).toEqual(['cache/other.mp3']);
  expect(player.calls).toEqual(['play', 'release']);
});

const UNPLAYABLE = 'Could not play that clip.';
// The number is the time in ms from the act to the outcome. A clip of 3.2 s gets 3200 + 8000 =
// 11,200 ms. One of 200 s would get 208,000 ms, but is capped at 120,000.
test.each<[string, (clip: Awaited<ReturnType<typeof begin>>) => void, number, string]>([
  ['never starts', () => {}, 15_000, UNPLAYABLE],
  ['hangs', ({ player }) => player.report({ playing: true, duration: 3.2 }), 11_200, UNPLAYABLE],
  [
    'is long and hangs',
    ({ player }) => player.report({ playing: true, duration: 200 }),
    120_000,
    UNPLAYABLE,
  ],
  [
    'is damaged',
    ({ player }) => player.report({ failed: true, problem: 'No codec' }),
    0,
    'No codec',
  ],
  ['is stopped', ({ ending }) => ending.abort(), 0, 'ended'],
])('handles a clip that %s', async (_, act, after, outcome) => {
  const clip = await begin();
  act(clip);
  // One millisecond earlier, the clip must still be playing. With 0 there is no earlier moment to
  // check.
  if (after) {
    await jest.advanceTimersByTimeAsync(after - 1);
    expect(clip.outcome()).toBe('plays');
  }
  await jest.advanceTimersByTimeAsync(1);
  expect(clip.outcome()).toBe(outcome);
  expect(clip.player.calls.at(-1)).toBe('release');
  expect(files()).toEqual(['cache/other.mp3']);
});

test('a paused speech has no timeout, and its next clip does not start', async () => {
  const session = createHostedSession(new AbortController().signal);
  session.pause();
  // The `catch` is attached now because the rejection comes while the clock advances, before
  // `played` is awaited.
  const played = playSpeechClip(bytes('clip'), session).catch((error) => error.message);
  await jest.advanceTimersByTimeAsync(600_000);
  const player = players.at(-1)!;
  expect(player.calls).not.toContain('play');
  // The first `play` arms the start timeout, so the 15 s count from here and not from the creation
  // of the player.
  session.resume();
  await jest.advanceTimersByTimeAsync(15_000);
  expect(player.calls).toContain('play');
  expect(await played).toBe(UNPLAYABLE);
});

test('the timeout restarts when the app returns to the foreground', async () => {
  // The spy must be in place before the clip subscribes to the app state.
  const follow = jest.spyOn(AppState, 'addEventListener');
  const { player, played, outcome } = await begin();
  player.report({ playing: true, duration: 3.2 });
  await jest.advanceTimersByTimeAsync(11_000);
  // At 11,000 of 11,200 ms, the return to the foreground grants 15,000 new ones. The next 11,000
  // would otherwise exceed the limit.
  follow.mock.lastCall![1]('active');
  await jest.advanceTimersByTimeAsync(11_000);
  expect(outcome()).toBe('plays');
  player.report({ ended: true });
  await played;
});

describe('when headphones pause a clip', () => {
  const PLAYING = { playing: true, duration: 3.2 };
  // The player stops although the session is not paused, which starts the 300 ms wait for an
  // external change.
  async function beginPlaying() {
    const clip = await begin();
    clip.player.report(PLAYING);
    clip.player.report({ playing: false });
    return clip;
  }

  test('the speech is paused until they resume it', async () => {
    const { session, player, outcome } = await beginPlaying();
    await jest.advanceTimersByTimeAsync(300);
    expect(session.isPaused()).toBe(true);
    // Pausing has cleared the timeout, so even ten minutes do not fail the clip.
    await jest.advanceTimersByTimeAsync(600_000);
    player.report(PLAYING);
    await jest.advanceTimersByTimeAsync(300);
    expect([session.isPaused(), outcome()]).toEqual([false, 'plays']);
    player.report({ ended: true });
  });

  test('a call goes on', async () => {
    // While call audio is held, the same external pause leads to a second `play` instead of a
    // paused session. The hold is shared by the module, so it is released at the end.
    const release = holdCallAudio();
    const { session, player } = await beginPlaying();
    await jest.advanceTimersByTimeAsync(300);
    expect([session.isPaused(), player.calls]).toEqual([false, ['play', 'play']]);
    player.report({ ended: true });
    release();
  });
});

test('a late status does not undo a press', async () => {
  const { session, player } = await begin();
  player.report({ playing: true });
  session.pause();
  // This contradicts the pause and starts the 300 ms wait. The resumption after 200 ms must cancel
  // it, or it would fire 100 ms later and pause the speech again.
  player.report({ playing: true });
  await jest.advanceTimersByTimeAsync(200);
  session.resume();
  // Starts a new wait, which the status `playing: true` cancels after 200 ms.
  player.report({ playing: false });
  await jest.advanceTimersByTimeAsync(200);
  expect(session.isPaused()).toBe(false);
  player.report({ playing: true });
  await jest.advanceTimersByTimeAsync(300);
  expect(session.isPaused()).toBe(false);
  player.report({ ended: true });
});
