import {
  type CreationAttempts,
  createOnce,
  errorStatus,
  mayHaveArrived,
  settleChange,
} from '@wemblix/client/server';

import { rpc } from '../server/procedureCall';
import { type ApiRequestContext, captureApiRequestContext } from '../server/requestContext';

// Requests for organizations have no idempotency key. After a lost response, the list shows whether
// they succeeded.

const NOT_FOUND = 404;

/** Requests for the account omit the space, which may be deleted. */
const captureAccount = () => captureApiRequestContext(null);

const listOrganizations = (requestContext: ApiRequestContext) =>
  rpc('organizations/list', undefined, { requestContext });

export async function createOrganization(attempts: CreationAttempts, name: string) {
  const requestContext = await captureAccount();
  return createOnce({
    attempts,
    list: async () => (await listOrganizations(requestContext)).organizations,
    isAsked: (listed) => listed.name === name && listed.canManage,
    create: () => rpc('organizations/create', { name }, { requestContext }),
  });
}

/** Accepts an invitation. Resolves to the space to open. */
export async function acceptSeat(attempts: CreationAttempts, code: string): Promise<string> {
  const requestContext = await captureAccount();
  const list = async () => (await listOrganizations(requestContext)).organizations;
  attempts.before ??= new Set((await list()).map(({ id }) => id));
  const { before } = attempts;
  const accept = async () => {
    try {
      return (await rpc('organizations/acceptSeat', { code }, { requestContext })).spaceId;
    } catch (error) {
      // An invitation is valid once, and a request with a lost response may have used it.
      const listed = mayHaveArrived(error) ? [] : await list().catch(() => []);
      const joined = listed.find(({ id, canManage }) => !before.has(id) && !canManage);
      if (!joined) throw error;
      return joined.defaultSpaceId;
    }
  };
  return settleChange(accept(), accept);
}

/** Resolves to the next space to open. An organization that doesn't exist counts as deleted. */
export async function removeOrganization(organizationId: string): Promise<string> {
  const requestContext = await captureAccount();
  try {
    const reply = await rpc('organizations/remove', { organizationId }, { requestContext });
    return reply.activeSpaceId;
  } catch (error) {
    if (!mayHaveArrived(error) && errorStatus(error) !== NOT_FOUND) throw error;
    const list = await listOrganizations(requestContext).catch(() => undefined);
    const isThere = list?.organizations.some(({ id }) => id === organizationId);
    const next = list?.organizations.find(({ id }) => id === list.activeOrganizationId);
    if (isThere || !next) throw error;
    return next.defaultSpaceId;
  }
}
