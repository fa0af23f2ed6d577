import { ORPCError, ValidationError } from '@orpc/server';
import { issueTexts } from '@wemblix/schema/shared';
import type { BaseIssue } from 'valibot';

/**
 * Converts validation issues to texts, since they contain the rejected value. Like real servers, it
 * doesn't give the reason in the message of a rejected request.
 */
function withIssuesAsTexts(error: unknown): unknown {
  if (!(error instanceof ORPCError) || !(error.cause instanceof ValidationError)) return error;
  const texts = issueTexts(error.cause.issues as unknown as BaseIssue<unknown>[]);
  const isResponse = error.status >= 500;
  if (isResponse) console.error('A response violates the contract:', texts.join('; '));
  const message = isResponse ? texts[0] : error.message;
  return new ORPCError(error.code, { status: error.status, message, data: { texts } });
}

async function* checkedEvents(events: AsyncGenerator<unknown>) {
  try {
    yield* events;
  } catch (error) {
    throw withIssuesAsTexts(error);
  }
}

/** Interceptor that reports requests and responses that violate the contract. */
export async function reportIssues({ next }: { next(): Promise<unknown> }) {
  try {
    const reply = await next();
    const isStream = typeof reply === 'object' && reply !== null && Symbol.asyncIterator in reply;
    return isStream ? checkedEvents(reply as AsyncGenerator<unknown>) : reply;
  } catch (error) {
    throw withIssuesAsTexts(error);
  }
}
