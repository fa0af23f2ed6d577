/*
 * Exercises creation against an in-memory server that can lose an answer or fail to list. Each
 * test builds its own server and passes one attempts object through successive calls, because that
 * object carries what is still open from one try to the next. The number of records at the end
 * shows whether a retry made a duplicate. A table at the end covers which errors leave the outcome
 * open.
 */
import { type CreationAttempts, createOnce, mayHaveCreatedSpace } from '.';

const lost = new Error('Request timed out');
const refusal = Object.assign(new Error('Taken'), { status: 409 });

/** A server that has one record, and makes another each time that it is asked to. */
function aServer() {
  // This record has the name that the tests ask for, so a match by name alone would return the
  // wrong one.
  const records = [{ id: 'old', name: 'Garden' }];
  let listFailures = 0;
  const make = () => {
    const made = { id: `new-${records.length}`, name: 'Garden' };
    records.push(made);
    return made;
  };
  const creation = {
    name: ' Garden ',
    list: async () => {
      // Counts down and throws just at zero. The initial 0 goes to -1 on the first call, so lists
      // succeed until failList sets a number.
      listFailures -= 1;
      if (listFailures === 0) throw new Error('offline');
      return [...records];
    },
    create: async () => make(),
  };
  return {
    records,
    make,
    creation,
    /** The list can't be read that many calls from now. */
    failList: (calls: number) => {
      listFailures = calls;
    },
    loseAnswer: async () => {
      make();
      throw lost;
    },
  };
}

test('what was made although the answer was lost is found by its name', async () => {
  const { creation, loseAnswer, records } = aServer();
  const made = await createOnce({}, { ...creation, create: loseAnswer });
  expect(made).toEqual({ id: 'new-1', name: 'Garden' });
  expect(records).toHaveLength(2);
});

test('a second try gives what the first one made', async () => {
  const { creation, loseAnswer, failList, records } = aServer();
  const attempts: CreationAttempts = {};
  // The first list, before creating, succeeds. The second, which would look for the lost record,
  // fails, so the attempt stays open.
  failList(2);
  await expect(createOnce(attempts, { ...creation, create: loseAnswer })).rejects.toBe(lost);
  // Now the list before creating fails, so nothing is sent and the open attempt is kept for the
  // third call.
  failList(1);
  await expect(createOnce(attempts, creation)).rejects.toThrow('offline');
  expect(await createOnce(attempts, creation)).toMatchObject({ id: 'new-1' });
  expect(records).toHaveLength(2);
});

test('what a slow server makes later still counts, unless it knows the request again', async () => {
  const { creation, make, records } = aServer();
  const create = async () => {
    throw lost;
  };
  const attempts: CreationAttempts = {};
  await expect(createOnce(attempts, { ...creation, create })).rejects.toBe(lost);
  // The record appears after the failed call has already looked for it, so it can be found just by
  // the next try.
  make();
  expect(await createOnce(attempts, creation)).toMatchObject({ id: 'new-1' });
  expect(records).toHaveLength(2);

  // A repeatable request can simply be sent again, so a lost answer leaves nothing to remember.
  await expect(createOnce(attempts, { ...creation, create, repeatable: true })).rejects.toBe(lost);
  expect(attempts.unsettled).toBeUndefined();
});

test.each([
  ['is final', false],
  ['may answer to the same request, sent twice on its way', true],
])('a refusal %s', async (_, refusesRepeated) => {
  const { creation, make } = aServer();
  const create = async () => {
    make();
    throw refusal;
  };
  // The record exists in both cases. Without the flag, the refusal is thrown before the list is
  // read again.
  const made = createOnce({}, { ...creation, refusesRepeated, create });
  if (refusesRepeated) expect(await made).toMatchObject({ id: 'new-1' });
  else await expect(made).rejects.toBe(refusal);
});

test('what an earlier try has made is found after a refusal too, and becomes what is asked for now', async () => {
  const { creation, make, records } = aServer();
  const attempts: CreationAttempts = {};
  // The refusal concerns the second request alone, so it must not erase what is remembered of the
  // first.
  for (const error of [lost, refusal]) {
    const create = () => Promise.reject(error);
    await expect(createOnce(attempts, { ...creation, create })).rejects.toBe(error);
  }
  make();
  const renaming = { ...creation, name: 'Yard' };
  const adapt = jest.fn(async (earlier: { id: string }) => ({ ...earlier, name: 'Yard' }));
  // The open attempt is cleared after adapt succeeds. If it were cleared before, this failure
  // would make the next call create a second record.
  adapt.mockRejectedValueOnce(lost);
  await expect(createOnce(attempts, { ...renaming, adapt })).rejects.toBe(lost);
  expect(await createOnce(attempts, { ...renaming, adapt })).toEqual({ id: 'new-1', name: 'Yard' });
  expect(records).toHaveLength(2);
});

/**
 * Wraps a 403 in the given number of causes. The table expects it to be found three levels down,
 * but not four.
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
])('%j leaves open what happened: %s', (error, isOpen) => {
  expect(mayHaveCreatedSpace(error)).toBe(isOpen);
});
