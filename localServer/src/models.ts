/*
 * Holds the model connections, the models chosen for each role and the sign-ins in progress, all
 * in memory. Connecting with a key and finishing a sign-in both end in keep, which creates or
 * updates a connection and may make its model the main one. Roles point to connections by
 * credential id, so disconnect also clears the roles. A sign-in lives in logins from beginSignIn
 * until it is finished or cancelled, and its readyAt time tells whether it has succeeded.
 */
import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import type { ProcedureInput } from '@wemblix/schema/contract';
import {
  MODEL_KEY_REJECTED_ERROR,
  type ModelConnectInput,
  type ModelCredential,
  type ModelOAuthBegin,
  type ModelRole,
  type ModelRoleUpdate,
  type ModelRoleView,
  normalizeOpenAiCompatibleBaseUrl,
  OPENAI_COMPATIBLE_PROVIDER_ID,
} from '@wemblix/schema/models';
import { createModelCatalog } from './modelCatalog';

type BeginInput = NonNullable<ProcedureInput<'models/beginOAuth'>>;
interface Login {
  input: BeginInput;
  /** Undefined for a connection of the account. */
  spaceId?: string;
  /** Time at which the simulated sign-in succeeds. */
  readyAt: number;
}

const notFound = (message: string) => new ORPCError('NOT_FOUND', { message });

/** Rejects keys, codes and addresses that contain "wrong". */
function refuseWrong(text: string | undefined, message: string) {
  // The match is case-sensitive and a missing text passes.
  if (text?.includes('wrong')) throw new ORPCError('BAD_REQUEST', { message });
}

/** Normalizes the address of a model server. */
function serverAddress(typed = ''): string {
  refuseWrong(typed, 'No model server answers there.');
  try {
    return normalizeOpenAiCompatibleBaseUrl(typed);
  } catch (error) {
    // Passes the message of the normalizer on as a bad request, so the client can show what is
    // wrong with the address.
    throw new ORPCError('BAD_REQUEST', { message: (error as Error).message });
  }
}

/** Model connections and model roles of an account. */
export function createModels() {
  const connections = new Map<string, ModelCredential>();
  const roles = new Map<string, ModelRoleView>();
  const logins = new Map<string, Login>();

  // The account's view uses the same key without a space id, which is what the fallback in
  // roleView looks up.
  const roleKey = (role: ModelRole, spaceId?: string) => `${role} ${spaceId ?? ''}`;
  /** A space inherits the models of the account until it has its own. */
  const roleView = (role: ModelRole, spaceId?: string): ModelRoleView =>
    roles.get(roleKey(role, spaceId)) ??
    roles.get(roleKey(role)) ?? { primary: null, backups: [], deploymentPrimary: null };
  const setRole = (role: ModelRole, update: ModelRoleUpdate, spaceId?: string) => {
    // Starts from the inherited view, so the first change in a space copies the rest of the
    // account's choices. If it sets just a primary, the space also stores the account's backups,
    // and later changes to the account no longer reach that role.
    const view = { ...roleView(role, spaceId), ...update };
    roles.set(roleKey(role, spaceId), view);
    return view;
  };

  function keep(
    input: Pick<ModelConnectInput, 'provider' | 'credentialId' | 'makeDefault' | 'modelId'>,
    fields: Partial<ModelCredential>,
    spaceId?: string,
  ): ModelCredential {
    const { provider, credentialId, modelId, makeDefault } = input;
    const saved = credentialId ? connections.get(credentialId) : undefined;
    // An id means updating that connection, so an unknown one is an error and does not create a
    // new connection.
    if (credentialId && !saved) throw notFound('This connection is gone');
    // Later spreads win: defaults first, then the saved connection, then the new fields. An update
    // therefore keeps its id and its isDefault flag, while the first connection of a provider
    // becomes the default one.
    const connection: ModelCredential = {
      id: randomUUID(),
      provider,
      label: provider,
      hasKey: false,
      isDefault: ![...connections.values()].some((other) => other.provider === provider),
      ...saved,
      ...fields,
    };
    connections.set(connection.id, connection);
    // Both values are needed, as a default without a model id would have nothing to point to.
    // Backups of the role are kept.
    if (makeDefault && modelId)
      setRole('main', { primary: { provider, modelId, credentialId: connection.id } }, spaceId);
    return connection;
  }

  return {
    catalog: createModelCatalog(),
    connections,
    logins,
    /** Duration of a simulated sign-in without a code. */
    signInMs: 4000,
    // Looks at the account alone: a main model or any single connection is enough to answer no.
    needsModel: () => !roleView('main').primary && connections.size === 0,
    roleView,
    setRole,

    connect(input: ModelConnectInput, spaceId?: string): ModelCredential {
      refuseWrong(input.apiKey, MODEL_KEY_REJECTED_ERROR);
      // These fields are taken out because they are not stored as sent. The key leaves just a
      // hasKey flag, headers leave their names, and for the two limits null clears the saved value
      // while undefined leaves it alone.
      const { apiKey, headers, enabledModelIds, maxTokens, maxImagesPerPrompt, ...rest } = input;
      // Also separates what belongs to the request or to keep from the fields that are copied onto
      // the connection.
      const { makeDefault, scope, credentialId, label, cacheCapabilities, ...fields } = rest;
      const isCompatible = input.provider === OPENAI_COMPATIBLE_PROVIDER_ID;
      // The main model leads the list and a missing one is dropped: model "a" with enabled "b" and
      // "c" gives a, b, c.
      const offered = [input.modelId ?? '', ...(enabledModelIds ?? [])].filter(Boolean);
      return keep(
        input,
        {
          ...fields,
          ...(label && { label }),
          ...(apiKey && { hasKey: true }),
          ...(headers && { headerNames: Object.keys(headers) }),
          ...(isCompatible && {
            baseUrl: serverAddress(input.baseUrl),
            enabledModelIds: offered,
          }),
          ...(maxTokens !== undefined && { maxTokens: maxTokens ?? undefined }),
          ...(maxImagesPerPrompt !== undefined && {
            maxImagesPerPrompt: maxImagesPerPrompt ?? undefined,
          }),
          authKind: isCompatible ? 'openai_compatible' : 'api_key',
        },
        spaceId,
      );
    },
    probe(baseUrl: string): string[] {
      // Called for its errors; the normalized result is not needed, as the list is the same for
      // each address.
      serverAddress(baseUrl);
      return ['willow-7b', 'willow-30b', 'rowan-12b', 'rowan-vision-12b'];
    },

    beginSignIn(input: BeginInput, spaceId?: string): ModelOAuthBegin {
      const loginId = randomUUID();
      // The first catalog entry of the provider decides. One without a signIn value, such as
      // openai, is refused before a login is stored.
      const mode = this.catalog.find(({ provider }) => provider === input.provider)?.signIn;
      if (!mode) throw notFound('This provider has no sign-in');
      const byCode = mode === 'auth-url';
      // With a code the login waits without limit until submitCode sets the time to 0. Otherwise
      // it becomes ready by itself after signInMs, 4 seconds by default, read at this moment so
      // that a changed value applies to the next sign-in.
      const readyAt = byCode ? Number.POSITIVE_INFINITY : Date.now() + this.signInMs;
      logins.set(loginId, { input, spaceId, readyAt });
      const ticket = {
        loginId,
        provider: input.provider,
        verificationUri: `https://sign-in.${input.provider}.example/device`,
        expiresInSeconds: 600,
      };
      return byCode ? { ...ticket, mode } : { ...ticket, mode, userCode: 'WMBL-7421' };
    },
    login(loginId: string): Login {
      const login = logins.get(loginId);
      if (!login) throw notFound('This sign-in is over');
      return login;
    },
    submitCode(loginId: string, code: string) {
      refuseWrong(code, 'This code is not right. Copy it again.');
      this.login(loginId).readyAt = 0;
    },
    finishSignIn(loginId: string): ModelCredential {
      const { input, spaceId } = this.login(loginId);
      // Removing the login lets it be finished once; a second attempt is told that the sign-in is
      // over.
      logins.delete(loginId);
      const { provider, label = provider, modelId } = input;
      const fields = { label, modelId, authKind: 'oauth', reconnectRequired: false } as const;
      return keep(input, fields, spaceId);
    },

    disconnect(connectionId: string) {
      if (!connections.delete(connectionId)) throw notFound('This connection is gone');
      // Choices without a credential id are kept, since undefined never equals the removed id.
      const isKept = ({ credentialId }: { credentialId?: string }) => credentialId !== connectionId;
      // Runs over the views of the account and of the spaces alike, so no role keeps pointing to
      // the removed connection. A space's view stays even with an empty primary and still hides
      // the account's.
      for (const [key, view] of roles) {
        const primary = view.primary && isKept(view.primary) ? view.primary : null;
        roles.set(key, { ...view, primary, backups: view.backups.filter(isKept) });
      }
    },
  };
}
export type Models = ReturnType<typeof createModels>;

/** Adds the models of the demo account. */
export function fillModels(models: Models) {
  const input = { provider: 'anthropic', modelId: 'large-1', makeDefault: true };
  // Connecting comes first, because the backup needs the new id. It also sets large-1 as the main
  // model.
  const { id } = models.connect({ ...input, apiKey: 'sk-sample-key', label: 'Anthropic' });
  const backup = { provider: 'anthropic', modelId: 'medium-1', credentialId: id };
  // Passing backups alone leaves the primary that connect has just set.
  models.setRole('main', { backups: [backup] });
  models.setRole('approval', { backups: [] });
}
