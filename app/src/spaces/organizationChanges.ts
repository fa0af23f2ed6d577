import { errorStatus, mayHaveArrived } from '@wemblix/client/server';
import { type CreationAttempts, createOnce, type Organization } from '@wemblix/client/spaces';

import { rpc } from '../server/procedureCall';
import { type ApiRequestContext, captureApiRequestContext } from '../server/requestContext';

// Organizations have no key by which the server would know a repeated request. When an answer is
// lost, the list tells what became of it.

const NOT_FOUND = 404;

/** All of them belong to the account: no space is named, which may be the very one that is gone. */
const captureAccount = () => captureApiRequestContext(null);

const listOrganizations = (requestContext: ApiRequestContext) =>
  rpc('organizations/list', undefined, { requestContext });

/** Makes an organization, at most once for all tries of a screen. */
export async function createOrganization(
  attempts: CreationAttempts,
  name: string,
): Promise<Organization> {
  const requestContext = await captureAccount();
  const made = await createOnce(attempts, {
    name,
    list: async () => (await listOrganizations(requestContext)).organizations,
    create: () => rpc('organizations/create', { name }, { requestContext }),
    async adapt(earlier) {
      if (earlier.name === name) return earlier;
      const input = { organizationId: earlier.id, name };
      return { ...earlier, ...(await rpc('organizations/rename', input, { requestContext })) };
    },
  });
  return { spaceIds: [made.defaultSpaceId], canManage: true, ...made };
}

/** Takes the seat of an invitation, which can be done only once. Gives the space to enter. */
export async function acceptSeat(attempts: CreationAttempts, code: string): Promise<string> {
  const requestContext = await captureAccount();
  const joined = await createOnce(attempts, {
    list: async () => (await listOrganizations(requestContext)).organizations,
    create: () => rpc('organizations/acceptSeat', { code }, { requestContext }),
    refusesRepeated: true,
  });
  return 'spaceId' in joined ? joined.spaceId : joined.defaultSpaceId;
}

/** Gives the space to go to. An organization that turns out to be gone counts as deleted. */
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
