import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

interface ObservedCall {
  /** The value returned by `begin`. */
  asked: number;
  /** The requested space; null for the server's default. */
  spaceId: string | null;
}

/** Sees every successful response, whichever module sent the request. */
export interface CallObserver {
  begin(): number;
  answered(
    procedure: ProcedureName,
    input: ProcedureInput<ProcedureName>,
    reply: ProcedureReply<ProcedureName>,
    call: ObservedCall,
  ): void;
}

let observer: CallObserver = { begin: () => 0, answered() {} };

export const callObserver = (): CallObserver => observer;

export function observeCalls(next: CallObserver): void {
  observer = next;
}
