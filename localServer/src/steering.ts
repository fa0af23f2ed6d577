import type { IncomingMessage, ServerResponse } from 'node:http';
import { createGates } from './gates';

/** A simulated error for the next request of a path. */
export type Fault =
  | { status: number; body?: string; headers?: Record<string, string> }
  /** Never responds; the connection stays open. */
  | 'hang'
  /** Processes the request, then closes the connection without a response. */
  | 'cutAfter'
  /** Closes the connection without processing the request. */
  | 'cutBefore';

interface SeenRequest {
  path: string;
  headers: IncomingMessage['headers'];
  body: string;
}

/** Lets tests simulate errors, delay responses and inspect requests. */
export function createSteering() {
  const faults = new Map<string, Fault[]>();
  const requestGates = createGates<string>();
  const answerGates = createGates<string>();
  const requests: SeenRequest[] = [];
  let faultOfAll: Fault | undefined;

  return {
    requests,
    /**
     * Simulates errors for the next requests of a path such as "threads/get", one for each request.
     */
    failNext(path: string, ...next: Fault[]) {
      faults.set(path, [...(faults.get(path) ?? []), ...next]);
    },
    /**
     * Simulates an error for all requests until the returned function is called, except the app's
     * files.
     */
    failAll(fault: Fault): () => void {
      faultOfAll = fault;
      return () => {
        faultOfAll = undefined;
      };
    },
    /** Delays the processing of requests until the returned function is called. */
    hold: requestGates.hold,
    /** Processes requests, but delays the responses until the returned function is called. */
    holdAnswers: answerGates.hold,
    takeFault: (path: string) => faults.get(path)?.shift() ?? faultOfAll,
    released: requestGates.opened,
    answerReleased: answerGates.opened,
  };
}

/** Simulates the error. Returns true if the request still has to be processed. */
export function simulateFault(fault: Fault | undefined, response: ServerResponse): boolean {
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

/** Delays the response until the gate opens. */
export function sendLate(response: ServerResponse, opened: Promise<void>) {
  const end = response.end.bind(response) as (body: unknown) => ServerResponse;
  response.end = (body: unknown) => {
    opened.then(() => end(body));
    return response;
  };
}
