import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

type ModelProcedure = 'me' | Extract<ProcedureName, `models/${string}`>;

/** Calls the server about the account or the space that a screen is for. */
export type ModelCall = <Name extends ModelProcedure>(
  procedure: Name,
  input?: ProcedureInput<Name>,
  options?: { signal?: AbortSignal; timeoutMs?: number },
) => Promise<ProcedureReply<Name>>;
