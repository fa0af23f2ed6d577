import type { AuthCapabilities } from '@wemblix/schema/account';
import { useEffect, useState } from 'react';

import { awaitServer } from '../server/serverReturn';
import { passwordResetCapabilities } from '../server/signInRequests';
import { subscribeApiBase } from '../session/serverAddress';
import { passkeysAvailable } from './passkeys';

interface SignInOptions {
  /** Sign-in methods of the current server; undefined until loaded. */
  capabilities?: AuthCapabilities;
  /** Whether both the server and this device support passkeys. */
  hasPasskeys: boolean;
  failed: boolean;
  retry: () => void;
}

interface LoadedOptions {
  round: number;
  capabilities?: AuthCapabilities;
  hasPasskeys?: boolean;
}

/**
 * Loads the sign-in methods, again whenever the server or its custom headers change. After an error,
 * retries whenever the server is reachable.
 */
export function useSignInOptions(): SignInOptions {
  const [round, setRound] = useState(0);
  const [loaded, setLoaded] = useState<LoadedOptions>();
  const retry = () => setRound((last) => last + 1);

  useEffect(() => subscribeApiBase(() => setRound((last) => last + 1)), []);
  useEffect(() => {
    let isCurrent = true;
    let stopWaiting = () => {};
    const update = (part: Omit<LoadedOptions, 'round'>) => {
      if (isCurrent) setLoaded({ round, ...part });
    };
    const load = async () => {
      const capabilities = await passwordResetCapabilities();
      update({ capabilities });
      if (await passkeysAvailable(capabilities)) update({ capabilities, hasPasskeys: true });
    };
    const attempt = () =>
      load().catch(() => {
        if (!isCurrent) return;
        update({});
        stopWaiting = awaitServer(() => {
          stopWaiting();
          void attempt();
        });
      });
    void attempt();
    return () => {
      isCurrent = false;
      stopWaiting();
    };
  }, [round]);

  const current = loaded?.round === round ? loaded : undefined;
  return {
    capabilities: current?.capabilities,
    hasPasskeys: current?.hasPasskeys ?? false,
    failed: current !== undefined && !current.capabilities,
    retry,
  };
}
