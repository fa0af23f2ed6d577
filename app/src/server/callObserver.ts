import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

/** What a call was about, beside its input. */
interface ObservedCall {
  /** What `begin` gave when the call was made. */
  asked: number;
  /** The space that it was about; null for the server's own choice. */
  spaceId: string | null;
}

/** Whoever learns from every answer of the server, whichever room has asked. */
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
