import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

type ModelProcedure = 'me' | Extract<ProcedureName, `models/${string}`>;

/** Calls a procedure in the scope of the screen: the account or a space. */
export type ModelCall = <Name extends ModelProcedure>(
  procedure: Name,
  input?: ProcedureInput<Name>,
  options?: { signal?: AbortSignal; timeoutMs?: number },
) => Promise<ProcedureReply<Name>>;
