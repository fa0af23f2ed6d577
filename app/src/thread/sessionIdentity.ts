import { errorText, isRetryableError, isUnauthorizedError } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import { useEffect, useSyncExternalStore } from 'react';

import { showAlert } from '../platform/alerts';
import { integrationsCacheScope } from '../server/verifiedScope';
import { currentApiBase } from '../session/serverAddress';
import {
  currentReadySessionGeneration,
  currentSessionGeneration,
  loadVerifiedIntegrationsScope,
  subscribeSessionGeneration,
} from '../session/sessionToken';
import { replaceWithSignIn } from '../signIn/signInRoutes';

const RETRY_MS = 5000;

/** Who is signed in, and where. */
interface SessionIdentity {
  apiBase: string;
  userId: string;
  /** The session for which that is known. */
  generation: number;
}

/** Known once for all screens: the next conversation opens without asking again. */
const identity = createObservableStore<SessionIdentity | undefined>(undefined);

/** False when the session has changed meanwhile. Fails when nobody can tell who is signed in. */
async function findIdentity(generation: number): Promise<void> {
  const apiBase = currentApiBase();
  const verified = await loadVerifiedIntegrationsScope();
  const { userId } = verified?.apiBase === apiBase ? verified : await integrationsCacheScope();
  if (currentSessionGeneration() === generation && currentApiBase() === apiBase)
    identity.set({ apiBase, userId, generation });
}

/** Tries until it is known, and tells the user of the first failure only. */
function keepFinding(generation: number): () => void {
  let isStopped = false;
  let hasTold = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const find = async () => {
    try {
      await findIdentity(generation);
    } catch (error) {
      if (isStopped) return;
      // Nobody is signed in: a link can lead here all the same.
      if (isUnauthorizedError(error)) return replaceWithSignIn();
      if (!hasTold) void showAlert(t('Could not continue'), errorText(error));
      hasTold = true;
      if (isRetryableError(error)) timer = setTimeout(find, RETRY_MS);
    }
  };
  void find();
  return () => {
    isStopped = true;
    clearTimeout(timer);
  };
}

/**
 * Whose session it is. While the session changes, the last identity stays, and belongs to an earlier
 * generation than `readyGeneration`.
 */
export function useSessionIdentity() {
  const generation = useSyncExternalStore(subscribeSessionGeneration, currentSessionGeneration);
  const readyGeneration = useSyncExternalStore(
    subscribeSessionGeneration,
    currentReadySessionGeneration,
  );
  const known = useSyncExternalStore(identity.subscribe, identity.getSnapshot);
  const isKnown = known?.generation === generation;
  useEffect(() => {
    if (generation === readyGeneration && !isKnown) return keepFinding(generation);
  }, [generation, readyGeneration, isKnown]);
  return { identity: known, isKnown: isKnown && generation === readyGeneration, readyGeneration };
}
