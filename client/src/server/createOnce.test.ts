/*
 * Tests how a creation or change is settled when its response gets lost. A fake server keeps its
 * sections in an array, and a test can swap its `create` for a function that adds records and then
 * throws. This plays out both orders: the record exists before the error, or appears between two
 * attempts.
 */
import {
  type CreationAttempts,
  createOnce,
  endSessionTasks,
  mayHaveArrived,
  settleChange,
} from '.';

const lost = new Error('Request timed out');
const refusal = Object.assign(new Error('Taken'), { status: 409 });

interface Section {
  id: string;
  name: string;
}

/** A server with one section. `failure` runs in place of the server's own `create`. */
function aServer() {
  const sections: Section[] = [{ id: 'old', name: 'Garden' }];
  const make = (name: string) => {
    // The id is derived from the length before the push: with one section present, the first new
    // record is `new-1` and the second `new-2`.
    const made = { id: `new-${sections.length}`, name };
    sections.push(made);
    return made;
  };
  const createSection = (name: string, attempts?: CreationAttempts, failure?: () => never) =>
    createOnce({
      attempts,
      list: async () => [...sections],
      isAsked: (listed) => listed.name === name,
      create: async () => {
        if (failure) failure();
        return make(name);
      },
    });
  return { sections, make, createSection };
}
const fail = (error: Error) => () => {
  throw error;
};

test('after a lost response, returns a new record that equals the request', async () => {
  const { sections, make, createSection } = aServer();
  const made = await createSection('Garden', undefined, () => {
    make('Kitchen');
    make('Garden');
    throw lost;
  });
  expect(made).toEqual({ id: 'new-2', name: 'Garden' });
  expect(sections).toHaveLength(3);
});

test("never returns another device's record or an older one", async () => {
  const { sections, make, createSection } = aServer();
  const attempts = {};
  // Kitchen is new but has another name, so the lookup finds nothing and the error is rethrown.
  // The second attempt then creates Garden as `new-2` instead of returning `old`.
  const loseRequest = () => {
    make('Kitchen');
    throw lost;
  };
  await expect(createSection('Garden', attempts, loseRequest)).rejects.toBe(lost);
  expect(await createSection('Garden', attempts)).toEqual({ id: 'new-2', name: 'Garden' });
  expect(sections).toHaveLength(3);
});

test('with the same `attempts`, the next call finds a record that was created late', async () => {
  const { sections, make, createSection } = aServer();
  const attempts = {};
  await expect(createSection('Yard', attempts, fail(lost))).rejects.toBe(lost);
  // The first attempt left `old` as the only known id, so the next list reveals `new-1` and
  // nothing is created.
  make('Yard');
  expect(await createSection('Yard', attempts)).toMatchObject({ id: 'new-1' });
  expect(sections).toHaveLength(2);
  expect(await createSection('Yard')).toMatchObject({ id: 'new-2' });
});

test('does not look for the record after a rejection', async () => {
  const { make, createSection } = aServer();
  // The record is added despite the 409: a lookup would find it and resolve, so the rejection
  // proves that none took place.
  const refuse = () => {
    make('Yard');
    throw refusal;
  };
  await expect(createSection('Yard', {}, refuse)).rejects.toBe(refusal);
});

test('does not check the outcome of a lost request after a change of session', async () => {
  const findOutcome = jest.fn(async () => true);
  // The promise is already rejected, but its handlers run as microtasks, so the session ends
  // before any of them.
  const change = settleChange(Promise.reject(lost), findOutcome);
  endSessionTasks();
  await expect(change).rejects.toBe(lost);
  expect(findOutcome).not.toHaveBeenCalled();
});

/**
 * Wraps the status in `depth` causes: `nested(1)` is `{ cause: { status: 403 } }`.
 */
const nested = (depth: number): object => (depth ? { cause: nested(depth - 1) } : { status: 403 });

test.each([
  [lost, true],
  [{ status: 502 }, true],
  [{ status: 404 }, false],
  [{ status: 503, cause: { status: 404 } }, true],
  [nested(3), false],
  [nested(4), true],
  [undefined, true],
])('%j may have arrived: %s', (error, mayHave) => {
  expect(mayHaveArrived(error)).toBe(mayHave);
});
