import { isLinkUsed, type PendingLink } from '@wemblix/client/chatApps';
import { runAt } from '@wemblix/client/state';
import type { MessagingLinkedIdentity } from '@wemblix/schema/integrations';
import { useEffect, useState } from 'react';

const NOBODY: readonly MessagingLinkedIdentity[] = [];

/**
 * The code that the user is about to send. Whoever has it can speak as the user: it is kept here alone,
 * and forgotten once it is used or has expired.
 */
export function usePendingLink(identities = NOBODY) {
  const [link, setLink] = useState<PendingLink>();
  if (link && isLinkUsed(link, identities)) setLink(undefined);
  useEffect(() => {
    if (!link) return;
    return runAt(Date.parse(link.expiresAt), () => setLink(undefined));
  }, [link]);
  return [link, setLink] as const;
}
