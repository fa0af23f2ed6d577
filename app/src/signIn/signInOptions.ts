import type { AuthCapabilities } from '@wemblix/schema/account';
import { useEffect, useState } from 'react';

import { passwordResetCapabilities } from '../server/signInRequests';
import { subscribeApiBase } from '../session/serverAddress';
import { passkeysAvailable } from './passkeys';

interface SignInOptions {
  /** What the server in use offers; absent until it has answered. */
  capabilities?: AuthCapabilities;
  /** Passkeys are among it, and this device takes part. */
  hasPasskeys: boolean;
  failed: boolean;
  retry: () => void;
}

interface Answer {
  round: number;
  capabilities?: AuthCapabilities;
  hasPasskeys?: boolean;
}

/** Asked anew when the app gets another server, or the same one behind other headers. */
export function useSignInOptions(): SignInOptions {
  const [round, setRound] = useState(0);
  const [answer, setAnswer] = useState<Answer>();
  const retry = () => setRound((last) => last + 1);

  useEffect(() => subscribeApiBase(() => setRound((last) => last + 1)), []);
  useEffect(() => {
    let isWanted = true;
    const keep = (part: Omit<Answer, 'round'>) => {
      if (isWanted) setAnswer({ round, ...part });
    };
    const ask = async () => {
      const capabilities = await passwordResetCapabilities();
      keep({ capabilities });
      if (await passkeysAvailable(capabilities)) keep({ capabilities, hasPasskeys: true });
    };
    ask().catch(() => keep({}));
    return () => {
      isWanted = false;
    };
  }, [round]);

  const current = answer?.round === round ? answer : undefined;
  return {
    capabilities: current?.capabilities,
    hasPasskeys: current?.hasPasskeys ?? false,
    failed: current !== undefined && !current.capabilities,
    retry,
  };
}
