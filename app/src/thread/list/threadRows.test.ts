import { aMessage } from '@wemblix/client/testing';

import { createRowMemory, liveRowKey } from './threadRows';

test('what a bot was writing keeps its place when it is done, and what it writes next has another', () => {
  const remember = createRowMemory();
  const keysOf = (...ids: string[]) =>
    remember(ids.map((id) => ({ message: aMessage({ id, runId: 'run' }) }))).map(liveRowKey);
  const [asked, first] = keysOf('asked', 'progress:run');
  expect(keysOf('asked', 'said')).toEqual([asked, first]);
  const [, , second] = keysOf('asked', 'said', 'progress:run');
  expect(second).not.toBe(first);
  expect(keysOf('asked', 'said', 'said more')).toEqual([asked, first, second]);
});
