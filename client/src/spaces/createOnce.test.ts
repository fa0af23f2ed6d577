import { type CreationAttempts, createOnce, mayHaveCreatedSpace } from '.';

const lost = new Error('Request timed out');

/** A server that has one record, and makes another each time that it is asked to. */
function aServer() {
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
  failList(2);
  await expect(createOnce(attempts, { ...creation, create: loseAnswer })).rejects.toBe(lost);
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
  make();
  expect(await createOnce(attempts, creation)).toMatchObject({ id: 'new-1' });
  expect(records).toHaveLength(2);

  await expect(createOnce(attempts, { ...creation, create, repeatable: true })).rejects.toBe(lost);
  expect(attempts.unsettled).toBeUndefined();
});

test('a refusal is final', async () => {
  const { creation, make } = aServer();
  const refusal = Object.assign(new Error('Taken'), { status: 409 });
  const create = async () => {
    make();
    throw refusal;
  };
  await expect(createOnce({}, { ...creation, create })).rejects.toBe(refusal);
});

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
