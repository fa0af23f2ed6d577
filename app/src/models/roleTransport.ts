import type { ModelRoleTransport } from '@wemblix/client/models';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type { ModelRole, ModelRoleUpdate } from '@wemblix/schema/models';
import type { SettingsScope } from '@wemblix/schema/shared';

import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';

/** The same calls, whose failures say in the user's words what did not work. */
export function modelRoleTransport(calls: ModelRoleTransport): ModelRoleTransport {
  const inWords = (fallback: string) => (error: unknown) => {
    throw new Error(errorText(error, fallback));
  };
  return {
    load: () => calls.load().catch(inWords(t('Could not load models'))),
    catalog: () => calls.catalog().catch(inWords(t('Could not load models'))),
    save: (update) => calls.save(update).catch(inWords(t('Could not save models'))),
  };
}

interface RoleScope {
  role: ModelRole;
  scope: SettingsScope;
  userId: string;
  spaceId: string;
}

/** All calls go to the server, session and space of this moment, or fail. */
export function modelRoleCalls({ role, scope, userId, spaceId }: RoleScope) {
  const captured = captureApiRequestContext(spaceId);
  // Whoever calls hears of it.
  captured.catch(() => {});
  const options = async () => ({ requestContext: await captured });
  const who = { role, expectedUserId: userId };
  return {
    load: async () => rpc('models/role', { ...who, scope }, await options()),
    catalog: async () => rpc('models/forRole', who, await options()),
    save: async (update: ModelRoleUpdate) =>
      rpc('models/setRole', { ...who, scope, ...update }, await options()),
    credentials: async () => rpc('models/credentials', {}, await options()),
  };
}
