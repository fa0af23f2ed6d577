/*
 * Plays stories of a user, a server and a crashing app against the outbox, then compares what the
 * server received with what was written. The first test limits the disk changes of a run, the
 * second moves a single fault from request to request, and the third draws its events from a
 * seeded generator. The disk and its limit are module state that createStory resets, so stories
 * must run one after another.
 */
import { shippedRandom } from '@wemblix/client/avatars';

import { namesIn } from '../platform/deviceFiles';
import { isStopped, stopAfter } from './testing/memoryDisk';
import { CHAT, createStory, FAULTS, SCOPE } from './testing/outboxStory';

jest.mock('../platform/deviceFiles', () => require('./testing/memoryDisk'));
// Simulated crashes log thousands of warnings.
jest.spyOn(console, 'warn').mockImplementation(() => {});

/**
 * Yields to pending promise callbacks without timers, so a delay costs no real time.
 */
async function ticks(count: number) {
  for (let tick = 0; tick < count; tick += 1) await null;
}

/**
 * Expects that all messages arrived exactly once, complete and in order, that none was sent after its
 * deletion, and that no files are left.
 */
async function expectAllArrived(story: ReturnType<typeof createStory>) {
  const { arrived, written, sentAfterDeletion } = await story.end();
  expect(arrived).toEqual(written);
  expect(sentAfterDeletion).toEqual([]);
  expect(namesIn(['documents', 'outbox'])).toEqual(['sends-v4.json']);
}

async function writeTwo(story: ReturnType<typeof createStory>) {
  story.write(2, 1);
  await ticks(9);
  story.write(1);
  await ticks(200);
}

test('the app is terminated at any write', async () => {
  for (let steps = 0, isComplete = false; !isComplete; steps += 1) {
    const story = createStory({ pause: () => ticks(1), faultOf: () => undefined });
    // Must follow createStory, which empties the disk and thereby lifts any limit.
    stopAfter(steps);
    await writeTwo(story);
    isComplete = !isStopped();
    await expectAllArrived(story);
  }
});

test.each([...FAULTS, 'crashAfter'] as const)('any request fails: %s', async (fault) => {
  for (let request = 0, isComplete = false; !isComplete; request += 1) {
    // Stays true if the run makes too few requests to reach the fault: with request = 2 and only
    // two requests, index 2 never occurs and the loop ends.
    isComplete = true;
    const story = createStory({
      pause: () => ticks(1),
      faultOf(index) {
        if (index !== request) return undefined;
        isComplete = false;
        return fault;
      },
    });
    await writeTwo(story);
    await expectAllArrived(story);
  }
});

test('a thousand random sequences of events', async () => {
  for (let seed = 0; seed < 1000; seed += 1) {
    // Delays, faults and events share this generator, so one additional draw shifts everything
    // after it.
    const random = shippedRandom(seed);
    const below = (limit: number) => Math.floor(random() * limit);
    let isCalm = false;
    const story = createStory({
      pause: () => ticks(below(8)),
      faultOf: () => (!isCalm && random() < 0.3 ? FAULTS[below(FAULTS.length)] : undefined),
    });
    let close = () => {};
    const events = [
      () => story.write(below(3), below(2)),
      () => story.write(0),
      () => story.write(below(2), 0, 'bot-otto'),
      () => story.delete(below(20)),
      () => random() < 0.3 && story.signOut(),
      () => {
        // Comes first because restarting an ended app sets the limit anew.
        story.runningApp();
        stopAfter(below(30));
      },
      () => story.restart(below(30)),
      () => void story.runningApp().outbox.sendWaitingMessages(random() < 0.5),
      () => {
        story.runningApp().isReachable = true;
      },
      () => {
        story.runningApp().scope = random() < 0.3 ? null : { ...SCOPE };
      },
      () => {
        close();
        close = story.runningApp().outbox.openThread(CHAT);
      },
    ];
    for (let event = 0; event < 16; event += 1) {
      events[below(events.length)]!();
      await ticks(below(60));
    }
    // Requests already under way keep the fault they drew.
    isCalm = true;
    await ticks(100);
    close();
    await expectAllArrived(story);
  }
});
