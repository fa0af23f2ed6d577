import * as v from 'valibot';
import { Id, trimmedText } from '../shared/fields';

export const CODE_HOST_TOKEN_MAX_LENGTH = 512;

/** A bot's connection to a code host. The user creates an access token at `tokenUrl`. */
export const CodeHostStatusSchema = v.object({
  displayName: v.string(),
  tokenUrl: v.string(),
  connected: v.boolean(),
});
export type CodeHostStatus = v.InferInput<typeof CodeHostStatusSchema>;

export const CodeHostConnectInputSchema = v.object({
  botId: Id,
  token: trimmedText(1, CODE_HOST_TOKEN_MAX_LENGTH),
});
export type CodeHostConnectInput = v.InferInput<typeof CodeHostConnectInputSchema>;

/** `account` is the owner of the token. */
export const CodeHostConnectionSchema = v.object({
  displayName: v.string(),
  account: v.string(),
});
export type CodeHostConnection = v.InferInput<typeof CodeHostConnectionSchema>;
