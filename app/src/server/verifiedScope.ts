import { t } from '@wemblix/i18n';

import { captureRequestScope, isScopeCurrent, type RequestScope } from '../session/requestScope';
import {
  currentSessionGeneration,
  loadVerifiedIntegrationsScope,
  saveVerifiedIntegrationsScope,
  type VerifiedScope,
} from '../session/sessionToken';
import { rpc } from './procedureCall';

/** Server, user and space that cached data belongs to. */
export interface IntegrationsScope extends VerifiedScope {
  sessionGeneration: number;
}

/** False after a change of server, session or selected space. */
export const isIntegrationsScopeCurrent: (scope: IntegrationsScope) => boolean = isScopeCurrent;

/** The signed-in user, requested once per server, session and space. */
let identity: { asked: RequestScope; reply: ReturnType<typeof rpc<'me'>> } | undefined;

function readIdentity() {
  if (!identity?.asked.isCurrent()) {
    const read = { asked: captureRequestScope(), reply: rpc('me') };
    identity = read;
    read.reply.catch(() => {
      if (identity === read) identity = undefined;
    });
  }
  return identity;
}

/** Returns the scope after the server has confirmed it. */
export async function integrationsCacheScope(): Promise<IntegrationsScope> {
  const { asked, reply } = readIdentity();
  const { userId, spaceId: ownSpaceId } = await reply;
  const { apiBase, sessionGeneration, selectionId } = asked;
  const spaceId = selectionId ?? ownSpaceId;
  if (!asked.isCurrent() || !userId || !spaceId) throw new Error(t('Could not load integrations'));
  const scope = { apiBase, userId, spaceId, sessionGeneration, selectionId };
  void saveVerifiedIntegrationsScope(sessionGeneration, scope);
  return scope;
}

/** Returns the last confirmed scope without a request, or null if it is no longer valid. */
export async function persistedIntegrationsCacheScope(): Promise<IntegrationsScope | null> {
  const sessionGeneration = currentSessionGeneration();
  const verified = await loadVerifiedIntegrationsScope();
  const scope = verified && { ...verified, sessionGeneration };
  return scope && isIntegrationsScopeCurrent(scope) ? scope : null;
}
