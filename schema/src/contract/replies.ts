// What the inputs and replies of many procedures share.

import * as v from 'valibot';
import { settingsScopeInput } from '../shared/baseTypes';
import { Id, rules, text } from '../shared/fields';

/** The plain acknowledgement of a change. @internal */
export const ok = v.object({ ok: v.literal(true) });

/** @internal */
export const botInput = v.object({ botId: Id });
/** @internal */
export const idInput = v.object({ id: Id });

/** The sender's own key, which makes a repeated call harmless. @internal */
export const ClientNonce = text(1, 200);

/** Whose settings a call reads or changes. @internal */
export const scope = settingsScopeInput.entries.scope;

/** Names one conversation, a bot's or a group's; goes with `exactlyOneTarget`. @internal */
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
