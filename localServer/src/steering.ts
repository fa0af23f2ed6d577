import type { IncomingMessage, ServerResponse } from 'node:http';
import { createGates } from './gates';

/** What a test makes the next request of a path meet instead of its answer. */
export type Fault =
  | { status: number; body?: string; headers?: Record<string, string> }
  /** Nothing is answered; the connection stays open. */
  | 'hang'
  /** The request is read and carried out, then the connection is cut before the answer. */
  | 'cutAfter'
  /** The connection is cut before the request is carried out. */
  | 'cutBefore';

interface SeenRequest {
  path: string;
  headers: IncomingMessage['headers'];
  body: string;
}

/** What tests hold in their hands: faults to come, answers held back, requests seen. */
export function createSteering() {
  const faults = new Map<string, Fault[]>();
  const requestGates = createGates<string>();
  const answerGates = createGates<string>();
  const requests: SeenRequest[] = [];
  let faultOfAll: Fault | undefined;

  return {
    requests,
    /** The next requests of the path meet these faults, one each. The path is as in "threads/get". */
    failNext(path: string, ...next: Fault[]) {
      faults.set(path, [...(faults.get(path) ?? []), ...next]);
    },
    /** Every request meets the fault until the returned function is called. The app's own files still come. */
    failAll(fault: Fault): () => void {
      faultOfAll = fault;
      return () => {
        faultOfAll = undefined;
      };
    },
    /** Requests of the path wait until the returned function is called. */
    hold: requestGates.hold,
    /** Requests are carried out, but their answers come late: when the returned function is called. */
    holdAnswers: answerGates.hold,
    takeFault: (path: string) => faults.get(path)?.shift() ?? faultOfAll,
    released: requestGates.opened,
    answerReleased: answerGates.opened,
  };
}

/** Lets the request meet its fault; answers whether it still has to be carried out. */
export function meetFault(fault: Fault | undefined, response: ServerResponse): boolean {
  if (fault === undefined) return true;
  if (fault === 'hang') return false;
  if (fault === 'cutBefore') {
    response.destroy();
    return false;
  }
  if (fault === 'cutAfter') {
    response.write = () => false;
    response.end = () => response.destroy();
    return true;
  }
  response.writeHead(fault.status, { 'content-type': 'application/json', ...fault.headers });
  response.end(fault.body ?? '{}');
  return false;
}

/** Sends the whole answer once the gate opens. */
export function sendLate(response: ServerResponse, opened: Promise<void>) {
  const end = response.end.bind(response) as (body: unknown) => ServerResponse;
  response.end = (body: unknown) => {
    opened.then(() => end(body));
    return response;
  };
}
