import { errorText, parseRetryAfter } from '@wemblix/client/server';
import { CLIENT_UPDATE_REQUIRED_STATUS } from '@wemblix/schema/server';

import { noteUpdateRequired } from './requestContext';

/** Also used if something else responds in place of the server. */
export const BAD_GATEWAY = 502;

/** The server responded with an error. */
export class RpcHttpError extends Error {
  constructor(
    /** User-facing. */
    message: string,
    readonly status: number,
    readonly code?: string,
    /** Delay requested by the server before the next attempt. */
    readonly retryAfterMs?: number,
    /** Error details of the server; for a message template, its parameters. */
    public data?: unknown,
  ) {
    super(message);
    this.name = 'RpcHttpError';
  }
}

/** Creates the error for a response, with the text from its body. */
export function refusalOf(
  { status, headers }: Pick<Response, 'status' | 'headers'>,
  body: unknown,
  message = messageOf(body),
): RpcHttpError {
  if (status === CLIENT_UPDATE_REQUIRED_STATUS) noteUpdateRequired();
  const { code, data } = Object(body);
  const retryAfterMs = parseRetryAfter(headers.get('retry-after'));
  return new RpcHttpError(
    message,
    status,
    typeof code === 'string' ? code : undefined,
    retryAfterMs,
    data,
  );
}

function messageOf(body: unknown): string {
  const { message } = Object(body);
  return errorText(typeof message === 'string' ? message : '');
}
