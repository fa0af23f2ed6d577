/*
 * Builds the NOT_FOUND error for callers to throw; it throws nothing itself.
 */
import { ORPCError } from '@orpc/server';

export const notFound = (message: string) => new ORPCError('NOT_FOUND', { message });
