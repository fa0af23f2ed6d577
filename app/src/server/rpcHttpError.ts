import { errorText, parseRetryAfter } from '@wemblix/client/server';
import { CLIENT_UPDATE_REQUIRED_STATUS } from '@wemblix/schema/server';

import { noteUpdateRequired } from './requestContext';

/** Something in front of the server has answered in its place. */
export const BAD_GATEWAY = 502;

/** The server answered, and refused. */
export class RpcHttpError extends Error {
  constructor(
    /** Fit to be shown. */
    message: string,
    readonly status: number,
    readonly code?: string,
    /** How long the server asks us to wait before the next attempt. */
    readonly retryAfterMs?: number,
    /** By whatever the server explains its refusal; with a message template, its parameters. */
    public data?: unknown,
  ) {
    super(message);
    this.name = 'RpcHttpError';
  }
}

/** The error of a refusal, with the text that its body gives. */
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
