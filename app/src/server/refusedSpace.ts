import {
  forgetSuspendedSpace,
  resumeSuspendedSpace,
  selectedSpaceId,
  spaceSelectionGeneration,
  suspendSelectedSpace,
} from '../session/spaceSelection';

/** The selection that a call named. */
interface NamedSpace {
  spaceId: string;
  spaceGeneration: number;
}

/** The last refused selection, and what came of it: calls refused for it may still be on their way. */
let last: (NamedSpace & { recovery: Promise<void> }) | undefined;

/**
 * The server refused a call that named a space: either that is gone, or the session. `askWithout`
 * finds out by asking without one, once for all calls that named the same selection. Resolves when
 * the space is given up, and fails when it may still be there. Null for a space that the user has
 * left meanwhile.
 */
export function recoverRefusedSpace(
  { spaceId, spaceGeneration }: NamedSpace,
  askWithout: () => Promise<unknown>,
): Promise<void> | null {
  if (last?.spaceId === spaceId && last.spaceGeneration === spaceGeneration) return last.recovery;
  if (spaceId !== selectedSpaceId() || spaceGeneration !== spaceSelectionGeneration()) return null;
  last = { spaceId, spaceGeneration, recovery: recover(askWithout) };
  return last.recovery;
}

async function recover(askWithout: () => Promise<unknown>) {
  suspendSelectedSpace();
  try {
    await askWithout();
  } catch (error) {
    resumeSuspendedSpace();
    throw error;
  }
  await forgetSuspendedSpace();
}
