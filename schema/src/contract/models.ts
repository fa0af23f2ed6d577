/*
 * Declares the oRPC contract for choosing models and managing the connections that supply them.
 * Roles, backups and the default decide which model is used, while `connect` and the OAuth calls
 * both end in a stored credential. The probes take connection details directly and return model
 * ids. The OAuth calls after the start are tied together by `loginId`, which the client must keep
 * until it finishes or cancels.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  ModelApiProtocolSchema,
  ModelBackupChoiceSchema,
  ModelBackupListSchema,
  ModelCatalogEntrySchema,
  ModelConnectInputSchema,
  ModelConnectionLabelSchema,
  ModelConnectionTargetSchema,
  ModelCredentialSchema,
  ModelOAuthBeginSchema,
} from '../models/modelConnection';
import { ModelHeadersSchema } from '../models/modelKeys';
import { ModelRoleSchema, ModelRoleUpdateSchema, ModelRoleViewSchema } from '../models/modelRoles';
import { ThinkingLevelSchema } from '../shared/baseTypes';
import { Id, trimmedText } from '../shared/fields';
import { ok, scope } from './replies';

/** The user whose data the screen shows. Rejects requests after a change of account. */
const expectedUserId = v.optional(Id);
/**
 * Shared by polling, finishing and cancelling. `submitOAuthCode` repeats the field because it also
 * takes the code.
 */
const loginInput = v.object({ loginId: v.string() });
/**
 * Both probes reply with bare ids, not catalog entries, and an empty list is a valid reply.
 */
const modelIds = v.object({ models: v.array(v.string()) });

/**
 * `thinkingLevel` may be omitted or null, and parsing keeps the two apart. `makeDefault` and
 * `codePage` have no default either, so a handler receives undefined when they are left out.
 */
const BeginModelOAuthInput = v.object({
  provider: v.string(),
  label: v.optional(v.string()),
  credentialId: ModelConnectionTargetSchema,
  modelId: v.optional(v.string()),
  thinkingLevel: v.nullish(ThinkingLevelSchema),
  makeDefault: v.optional(v.boolean()),
  scope,
  codePage: v.optional(v.boolean()),
});

/**
 * Reply to each poll through `completeOAuth`. Only `error` carries a message, and `ready` carries
 * no credential: the client gets that from `finishOAuth`.
 */
const ModelOAuthState = v.variant('status', [
  v.object({ status: v.literal('pending') }),
  v.object({ status: v.literal('ready') }),
  v.object({ status: v.literal('error'), error: v.string() }),
]);

/** @internal */
export const models = {
  forRole: oc
    .input(v.object({ role: ModelRoleSchema, expectedUserId }))
    .output(v.array(ModelCatalogEntrySchema)),
  role: oc
    .input(v.object({ role: ModelRoleSchema, expectedUserId, scope }))
    .output(ModelRoleViewSchema),
  setRole: oc
    .input(
      v.object({ ...ModelRoleUpdateSchema.entries, role: ModelRoleSchema, expectedUserId, scope }),
    )
    .output(ModelRoleViewSchema),
  list: oc.output(v.array(ModelCatalogEntrySchema)),
  credentials: oc.output(v.array(ModelCredentialSchema)),
  backups: oc.output(v.array(ModelBackupChoiceSchema)),
  setBackups: oc.input(ModelBackupListSchema).output(ok),
  connect: oc.input(ModelConnectInputSchema).output(ModelCredentialSchema),
  probeOpenAiCompatible: oc
    .input(
      v.object({
        baseUrl: v.string(),
        credentialId: v.optional(v.string()),
        headers: v.optional(ModelHeadersSchema),
        apiKey: v.optional(v.string()),
        apiProtocol: v.optional(ModelApiProtocolSchema),
      }),
    )
    .output(modelIds),
  probeCatalog: oc
    .input(v.object({ provider: trimmedText(1), apiKey: trimmedText(8) }))
    .output(modelIds),
  // OAuth sign-in to a subscription: begin, submit the code from the provider's page, poll until it
  // is ready, then finish to create the connection.
  beginOAuth: oc.input(BeginModelOAuthInput).output(ModelOAuthBeginSchema),
  submitOAuthCode: oc
    .input(v.object({ loginId: v.string(), code: trimmedText(1, 8192) }))
    .output(ok),
  completeOAuth: oc.input(loginInput).output(ModelOAuthState),
  finishOAuth: oc.input(loginInput).output(ModelCredentialSchema),
  cancelOAuth: oc.input(loginInput).output(ok),
  setDefault: oc
    .input(
      v.object({
        provider: v.string(),
        modelId: v.string(),
        thinkingLevel: v.nullish(ThinkingLevelSchema),
      }),
    )
    .output(ok),
  rename: oc.input(v.object({ credentialId: Id, label: ModelConnectionLabelSchema })).output(ok),
  disconnect: oc
    .input(v.object({ provider: trimmedText(1), credentialId: v.optional(Id) }))
    .output(ok),
};
