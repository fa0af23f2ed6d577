/*
 * Supplies the server calls behind the settings of a model role. One function binds them to a
 * user, space, scope and role; the other wraps load, catalog and save so that a failure carries a
 * readable message. A bound call first captures a request context and checks the user, and then
 * sends its request.
 */
import type { ModelRoleTransport } from '@wemblix/client/models';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type { ModelRole, ModelRoleUpdate } from '@wemblix/schema/models';
import type { SettingsScope } from '@wemblix/schema/shared';

import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { captureUser } from '../session/requestScope';

/** Wraps the calls so that they reject with localized errors. */
export function modelRoleTransport(calls: ModelRoleTransport): ModelRoleTransport {
  // The handler rethrows instead of returning, so that the promise still rejects and the caller
  // notices the failure.
  const localize = (fallback: string) => (error: unknown) => {
    throw new Error(errorText(error, fallback));
  };
  return {
    load: () => calls.load().catch(localize(t('Could not load models'))),
    catalog: () => calls.catalog().catch(localize(t('Could not load models'))),
    save: (update) => calls.save(update).catch(localize(t('Could not save models'))),
  };
}

interface RoleScope {
  role: ModelRole;
  scope: SettingsScope;
  userId: string;
  spaceId: string;
}

/** Binds the calls to the current server and user, and to a space. They reject if the user changes. */
export function modelRoleCalls({ role, scope, userId, spaceId }: RoleScope) {
  // Taken once, when the calls are created, so later checks compare with the user of that moment.
  const isSameUser = captureUser();
  const options = async () => {
    const requestContext = await captureApiRequestContext(spaceId);
    // Checked after the await, so that a change of user during the capture is noticed as well.
    if (!isSameUser()) throw new Error(t('Something went wrong. Try again.'));
    return { requestContext };
  };
  const who = { role, expectedUserId: userId };
  return {
    // The options are awaited before rpc is called, so a refused call sends nothing.
    load: async () => rpc('models/role', { ...who, scope }, await options()),
    catalog: async () => rpc('models/forRole', who, await options()),
    save: async (update: ModelRoleUpdate) =>
      rpc('models/setRole', { ...who, scope, ...update }, await options()),
    credentials: async () => rpc('models/credentials', {}, await options()),
  };
}
