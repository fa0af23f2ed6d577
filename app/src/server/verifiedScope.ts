import { t } from '@wemblix/i18n';

import { captureRequestScope, isScopeCurrent, type RequestScope } from '../session/requestScope';
import {
  currentSessionGeneration,
  loadVerifiedIntegrationsScope,
  saveVerifiedIntegrationsScope,
  type VerifiedScope,
} from '../session/sessionToken';
import { rpc } from './procedureCall';

/** Whose data it is that a cache keeps: of which server, person and space. */
export interface IntegrationsScope extends VerifiedScope {
  sessionGeneration: number;
}

/** False once server, session or selected space are others than those of the scope. */
export const isIntegrationsScopeCurrent: (scope: IntegrationsScope) => boolean = isScopeCurrent;

/** Who is signed in, asked once for all who need it under the same server, session and space. */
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

/** The scope as the server confirms it. */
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

/** The scope as it was last confirmed for this session, without asking; null when it no longer holds. */
export async function persistedIntegrationsCacheScope(): Promise<IntegrationsScope | null> {
  const sessionGeneration = currentSessionGeneration();
  const verified = await loadVerifiedIntegrationsScope();
  const scope = verified && { ...verified, sessionGeneration };
  return scope && isIntegrationsScopeCurrent(scope) ? scope : null;
}
