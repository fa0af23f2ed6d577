import {
  forgetSuspendedSpace,
  resumeSuspendedSpace,
  selectedSpaceId,
  spaceSelectionGeneration,
  suspendSelectedSpace,
} from '../session/spaceSelection';

interface NamedSpace {
  spaceId: string;
  spaceGeneration: number;
}

/** The last rejected selection and its recovery: further requests for it may still be pending. */
let last: (NamedSpace & { recovery: Promise<void> }) | undefined;

/**
 * Handles a 401 for a request with a space: either the space or the session is gone. `requestWithoutSpace`
 * checks by a request without a space, once for all requests with the same selection. Resolves when
 * the space has been deselected, and rejects if it may still exist. Returns null if the user has
 * selected another space since.
 */
export function recoverRefusedSpace(
  { spaceId, spaceGeneration }: NamedSpace,
  requestWithoutSpace: () => Promise<unknown>,
): Promise<void> | null {
  if (last?.spaceId === spaceId && last.spaceGeneration === spaceGeneration) return last.recovery;
  if (spaceId !== selectedSpaceId() || spaceGeneration !== spaceSelectionGeneration()) return null;
  last = { spaceId, spaceGeneration, recovery: recover(requestWithoutSpace) };
  return last.recovery;
}

async function recover(requestWithoutSpace: () => Promise<unknown>) {
  suspendSelectedSpace();
  try {
    await requestWithoutSpace();
  } catch (error) {
    resumeSuspendedSpace();
    throw error;
  }
  await forgetSuspendedSpace();
}
