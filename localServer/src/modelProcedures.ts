/*
 * Connects the model calls of a signed-in client to the model state of the world. Settings can
 * belong to the account or to one space, and ownSpace turns the requested scope into the optional
 * space id that the state's methods take. A sign-in runs over several calls that share a login id:
 * begin, then a submitted code or a wait, then polling with completeOAuth, and at last finish or
 * cancel.
 */
import { modelSupportsRole } from '@wemblix/schema/models';
import type { SettingsScope } from '@wemblix/schema/shared';
import { done, signedIn } from './context';

/** Id of the space in the space's scope; undefined in the account's scope. */
const ownSpace = (scope: SettingsScope | undefined, spaceId: string) =>
  scope === 'space' ? spaceId : undefined;

const { models } = signedIn;

export const modelProcedures = {
  models: {
    list: models.list.handler(({ context: { world } }) => world.models.catalog),
    credentials: models.credentials.handler(({ context: { world } }) => [
      ...world.models.connections.values(),
    ]),
    forRole: models.forRole.handler(({ context: { world }, input }) =>
      world.models.catalog.filter((model) => modelSupportsRole(model, input.role)),
    ),
    role: models.role.handler(({ context: { world, spaceId }, input }) =>
      world.models.roleView(input.role, ownSpace(input.scope, spaceId)),
    ),
    setRole: models.setRole.handler(({ context: { world, spaceId }, input }) => {
      // The state merges the update into the stored view, so fields that only steer the request
      // are taken out first. Otherwise they would be saved and returned as part of the role.
      const { role, scope, expectedUserId, ...update } = input;
      return world.models.setRole(role, update, ownSpace(scope, spaceId));
    }),

    connect: models.connect.handler(({ context: { world, spaceId }, input }) =>
      world.models.connect(input, ownSpace(input.scope, spaceId)),
    ),
    disconnect: models.disconnect.handler(({ context: { world }, input }) => {
      world.models.disconnect(input.credentialId ?? '');
      return done;
    }),
    probeOpenAiCompatible: models.probeOpenAiCompatible.handler(
      ({ context: { world }, input }) => ({
        models: world.models.probe(input.baseUrl),
      }),
    ),

    beginOAuth: models.beginOAuth.handler(({ context: { world, spaceId }, input }) =>
      world.models.beginSignIn(input, ownSpace(input.scope, spaceId)),
    ),
    submitOAuthCode: models.submitOAuthCode.handler(({ context: { world }, input }) => {
      // Accepting the code makes the login ready, so the next completeOAuth reports "ready".
      world.models.submitCode(input.loginId, input.code);
      return done;
    }),
    completeOAuth: models.completeOAuth.handler(({ context: { world }, input }) => ({
      status: world.models.login(input.loginId).readyAt <= Date.now() ? 'ready' : 'pending',
    })),
    finishOAuth: models.finishOAuth.handler(({ context: { world }, input }) =>
      world.models.finishSignIn(input.loginId),
    ),
    cancelOAuth: models.cancelOAuth.handler(({ context: { world }, input }) => {
      // Cancelling a login that is already gone does not fail, unlike submitting or finishing one.
      world.models.logins.delete(input.loginId);
      return done;
    }),
  },
};
