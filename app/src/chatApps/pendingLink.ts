import { isLinkUsed, type PendingLink } from '@wemblix/client/chatApps';
import { runAt } from '@wemblix/client/state';
import type { MessagingLinkedIdentity } from '@wemblix/schema/integrations';
import { useEffect, useState } from 'react';

const NOBODY: readonly MessagingLinkedIdentity[] = [];

/**
 * Stores the link code until it is used or has expired. Anyone with the code can write as the user,
 * so it must not be stored anywhere else.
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
