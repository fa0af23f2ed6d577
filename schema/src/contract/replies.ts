// Inputs and responses that several procedures share.

import * as v from 'valibot';
import { settingsScopeInput } from '../shared/baseTypes';
import { Id, rules, text } from '../shared/fields';

/** Response without data. @internal */
export const ok = v.object({ ok: v.literal(true) });

/** @internal */
export const botInput = v.object({ botId: Id });
/** @internal */
export const idInput = v.object({ id: Id });

/** Idempotency key, chosen by the client. @internal */
export const ClientNonce = text(1, 200);

/** Whether settings of the account or of the space are used. @internal */
export const scope = settingsScopeInput.entries.scope;

/** A bot or a group. Must be combined with `exactlyOneTarget`. @internal */
export const targetFields = { botId: v.optional(Id), groupId: v.optional(Id) };
type Target = { botId?: string | undefined; groupId?: string | undefined };
/** @internal */
export const exactlyOneTarget = <T extends Target>() =>
  rules<T>(({ botId, groupId }, refuse) => {
    if ((botId === undefined) === (groupId === undefined))
      refuse('Provide exactly one of botId or groupId', 'botId');
  });

/** @internal */
export const ThreadTargetInput = v.pipe(v.object(targetFields), exactlyOneTarget());
export type ThreadTargetInput = v.InferInput<typeof ThreadTargetInput>;
