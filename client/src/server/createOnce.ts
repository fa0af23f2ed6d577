import { t } from '@wemblix/i18n';

import { captureSession, mayHaveArrived } from './lostResponse';

/**
 * Kept by a screen between attempts, unless the record contains a secret: those look alike in a list.
 */
export interface CreationAttempts {
  /** Ids of the records that existed before the first failed request. */
  before?: ReadonlySet<string>;
}

interface Creation<Listed, Made> {
  attempts?: CreationAttempts;
  list: () => Promise<readonly Listed[]>;
  /** Compares everything that the list shows of a record with the request. */
  isAsked: (listed: Listed) => boolean;
  /** Receives the existing records. */
  create: (listed: readonly Listed[]) => Promise<Made>;
}

/**
 * Creates a record. If the response is lost, looks for the record in the list before rejecting. Only
 * a new record that equals the request counts, and it is never modified. When in doubt, the next
 * attempt creates a duplicate: that is easily deleted, while an overwritten record can't be restored.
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
 * Creates a record that `find` can identify without an earlier list, for example by a client-chosen id.
 * `find` is also called after a 4xx response: browsers may repeat a request whose first copy has succeeded.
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
