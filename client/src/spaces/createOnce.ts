/** A try whose answer was lost: what it made, if anything, is in no earlier list. */
interface OpenCreation {
  before: ReadonlySet<string>;
  /** What the new record is called, where that is known. */
  name?: string;
}

/** What one screen has tried so far. Only one creation at a time may use it. */
export interface CreationAttempts {
  unsettled?: OpenCreation;
}

interface Creation<Listed, Made> {
  name?: string;
  /** All that there are of its kind. */
  list: () => Promise<readonly Listed[]>;
  /** The same, where it has just been read. */
  known?: readonly Listed[];
  create: () => Promise<Made>;
  /** The server itself makes it only once, however often it is asked. */
  repeatable?: boolean;
}

/**
 * Creates something at most once, even when the answer is lost: then the list tells whether the
 * server has made it. A screen that tries again gets what an earlier try turns out to have made.
 */
export async function createOnce<Listed extends { id: string; name: string }, Made>(
  attempts: CreationAttempts,
  { name, list, known, create, repeatable }: Creation<Listed, Made>,
): Promise<Listed | Made> {
  const listed = known ?? (await list());
  const { unsettled } = attempts;
  attempts.unsettled = undefined;
  const earlier = unsettled && madeSince(unsettled, listed);
  if (earlier) return earlier;

  const open = { before: new Set(listed.map(({ id }) => id)), name: name?.trim() };
  try {
    return await create();
  } catch (error) {
    if (!mayHaveCreatedSpace(error)) throw error;
    const listedSince = await list().catch(() => undefined);
    const made = listedSince && madeSince(open, listedSince);
    if (made) return made;
    // A slow server may still be at it.
    if (!listedSince || !repeatable) attempts.unsettled = open;
    throw error;
  }
}

const madeSince = <Listed extends { id: string; name: string }>(
  { before, name }: OpenCreation,
  listed: readonly Listed[],
): Listed | undefined =>
  listed.find(
    (other) => !before.has(other.id) && (name === undefined || other.name.trim() === name),
  );

const MAX_CAUSES = 3;

/** False when the error says that the server refused; else it may have done what it was asked. */
export function mayHaveCreatedSpace(error: unknown): boolean {
  let current = error;
  for (let causes = 0; causes <= MAX_CAUSES; causes += 1) {
    const { status, cause } = Object(current);
    if (typeof status === 'number') return status < 400 || status >= 500;
    if (typeof cause !== 'object') break;
    current = cause;
  }
  return true;
}
