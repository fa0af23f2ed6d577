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

/** The signed-in user, and the server. */
interface SessionIdentity {
  apiBase: string;
  userId: string;
  /** The session in which the user was loaded. */
  generation: number;
}

/** Shared by all screens, so that the next conversation opens without a request. */
const identity = createObservableStore<SessionIdentity | undefined>(undefined);

/** Loads the identity, and discards it if the session or server has changed meanwhile. */
async function loadIdentity(generation: number): Promise<void> {
  const apiBase = currentApiBase();
  const verified = await loadVerifiedIntegrationsScope();
  const { userId } = verified?.apiBase === apiBase ? verified : await integrationsCacheScope();
  if (currentSessionGeneration() === generation && currentApiBase() === apiBase)
    identity.set({ apiBase, userId, generation });
}

/** Loads the identity, and retries after errors. Only the first error is shown to the user. */
function loadIdentityWithRetries(generation: number): () => void {
  let isStopped = false;
  let hasShownError = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const load = async () => {
    try {
      await loadIdentity(generation);
    } catch (error) {
      if (isStopped) return;
      // A link can open a conversation while the user is signed out.
      if (isUnauthorizedError(error)) return replaceWithSignIn();
      if (!hasShownError) void showAlert(t('Could not continue'), errorText(error));
      hasShownError = true;
      if (isRetryableError(error)) timer = setTimeout(load, RETRY_MS);
    }
  };
  void load();
  return () => {
    isStopped = true;
    clearTimeout(timer);
  };
}

/**
 * Returns the signed-in user; the previous one, with `isKnown` false, while the session changes.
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
    if (generation === readyGeneration && !isKnown) return loadIdentityWithRetries(generation);
  }, [generation, readyGeneration, isKnown]);
  return { identity: known, isKnown: isKnown && generation === readyGeneration, readyGeneration };
}
