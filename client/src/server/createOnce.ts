import { t } from '@wemblix/i18n';

import { captureSession, mayHaveArrived } from './lostAnswer';

/** Kept by a screen from one press to the next, unless the new record holds a secret. */
export interface CreationAttempts {
  /** The records that were there before the first request that failed. */
  before?: ReadonlySet<string>;
}

interface Creation<Listed, Made> {
  attempts?: CreationAttempts;
  list: () => Promise<readonly Listed[]>;
  /** Compares everything that the list shows of a record with what is being created. */
  isAsked: (listed: Listed) => boolean;
  /** Gets the records that are there already. */
  create: (listed: readonly Listed[]) => Promise<Made>;
}

/**
 * Creates a record, and after a lost response looks for it in the list before it fails. Only a new
 * record that equals the request counts, and it is taken as it is: when in doubt, the next press creates
 * a second one, since a duplicate is easily deleted and an overwritten record can't be restored.
 */
export async function createOnce<Listed extends { id: string }, Made>({
  attempts = {},
  list,
  isAsked,
  create,
}: Creation<Listed, Made>): Promise<Listed | Made> {
  const isSameSession = captureSession();
  const listed = await list();
  if (!isSameSession()) throw new Error(t('Something went wrong. Try again.'));
  attempts.before ??= new Set(listed.map(({ id }) => id));
  const { before } = attempts;
  const findMade = (records: readonly Listed[]) =>
    records.find((record) => !before.has(record.id) && isAsked(record));
  const made =
    findMade(listed) ??
    (await create(listed).catch(async (error) => {
      const found = mayHaveArrived(error) && (await list().then(findMade, () => undefined));
      if (found) return found;
      throw error;
    }));
  attempts.before = undefined;
  return made;
}

/**
 * Creates a record that the client recognises without a list from before, such as by an id of its choice.
 * `find` is called after a refusal too: browsers may repeat a request whose first copy has succeeded.
 */
export const settleCreation = <Made>(
  created: Promise<Made>,
  find: () => Promise<Made | undefined>,
): Promise<Made> =>
  created.catch(async (error) => {
    const made = await find().catch(() => undefined);
    if (made) return made;
    throw error;
  });
