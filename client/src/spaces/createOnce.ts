import { mayHaveArrived } from '../server';

/** Tries whose answers were lost: what they have made, if anything, is in no earlier list. */
interface OpenCreations {
  before: ReadonlySet<string>;
  /** What each new record is called, where that is known. */
  names: readonly (string | undefined)[];
}

/** What one screen has tried so far. Only one creation at a time may use it. */
export interface CreationAttempts {
  unsettled?: OpenCreations;
}

interface Named {
  id: string;
  name?: string;
}

interface Creation<Listed, Made> {
  name?: string;
  /** All that there are of its kind. */
  list: () => Promise<readonly Listed[]>;
  /** The same, where it has just been read. */
  known?: readonly Listed[];
  create: () => Promise<Made>;
  /** Makes what is asked for now of a record that an earlier try has made. */
  adapt?: (earlier: Listed) => Promise<Listed>;
  /** The server itself makes it only once, however often it is asked. */
  repeatable?: boolean;
  /** It refuses a second request, and a connection can send the first one again by itself. */
  refusesRepeated?: boolean;
}

/**
 * Creates something at most once, even when the answer is lost: then the list tells whether the
 * server has made it. A screen that tries again gets what an earlier try turns out to have made.
 */
export async function createOnce<Listed extends Named, Made>(
  attempts: CreationAttempts,
  creation: Creation<Listed, Made>,
): Promise<Listed | Made> {
  const { list, known, create, adapt, repeatable, refusesRepeated } = creation;
  const name = creation.name?.trim();
  const listed = known ?? (await list());
  const { unsettled } = attempts;
  const earlier = unsettled && madeSince(unsettled, listed, name);
  if (earlier) {
    const made = adapt ? await adapt(earlier) : earlier;
    attempts.unsettled = undefined;
    return made;
  }

  const open = { before: new Set(listed.map(({ id }) => id)), names: [name] };
  try {
    const made = await create();
    attempts.unsettled = undefined;
    return made;
  } catch (error) {
    const isRefused = !mayHaveArrived(error);
    if (isRefused && !refusesRepeated) throw error;
    const listedSince = await list().catch(() => undefined);
    const made = listedSince && madeSince(open, listedSince, name);
    if (made) {
      attempts.unsettled = undefined;
      return made;
    }
    // A slow server may still be at it.
    if (!listedSince || !(isRefused || repeatable))
      attempts.unsettled = { ...open, names: [...(unsettled?.names ?? []), name] };
    throw error;
  }
}

/** What an earlier try turns out to have made, for whoever goes on with it in another way. */
export function takeCreated<Listed extends Named>(
  attempts: CreationAttempts,
  listed: readonly Listed[],
): Listed | undefined {
  const made = attempts.unsettled && madeSince(attempts.unsettled, listed);
  if (made) attempts.unsettled = undefined;
  return made;
}

/** What has come since, and first of it what is called as asked for now. */
function madeSince<Listed extends Named>(
  { before, names }: OpenCreations,
  listed: readonly Listed[],
  wanted?: string,
): Listed | undefined {
  const made = listed.filter(
    ({ id, name }) =>
      !before.has(id) && (names.includes(undefined) || names.includes(name?.trim())),
  );
  return made.find(({ name }) => name?.trim() === wanted) ?? made[0];
}
