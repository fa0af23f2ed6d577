/*
 * Holds the fixed English error texts and the templates for usage limits. Some texts also serve as
 * identifiers: other code compares an error with them to recognize it, so a text must stay the
 * same wherever it is produced and compared.
 */
import type { RunErrorKind } from '@wemblix/schema/routines';

// Error texts of the server itself, for runs and for sends that can't start one.

export const MISSING_TOOL_FINAL_RESPONSE_ERROR =
  'The tools finished, but the model did not write a final answer. Rephrase the request and try again.';
export const APPROVED_ACTION_NOT_RUN_ERROR =
  'The model did not run the approved action. Try again.';
/**
 * `providerFinding` compares the whole error with this text and shows the summary for an unusable
 * response instead.
 */
export const MODEL_OUTPUT_LIMIT_ERROR = 'The model hit its output limit before writing a response.';
export const MODEL_OUTPUT_CUT_ERROR = 'The model hit its output limit before finishing its reply.';
/**
 * Also the summary when a provider rejects the requested number of output tokens.
 */
export const MODEL_CONTEXT_TOO_SMALL_ERROR =
  "This model's context window is too small. Choose another model.";
export const VERBATIM_TOOL_RESULT_TOO_LARGE_ERROR =
  "This server's tool result does not fit the model. Turn off Keep tool results whole for that server, or choose another model.";
export const MODEL_REQUEST_LIMIT_ERROR =
  "This connection's request limit is too small. Choose another model.";
export const MISSING_MODEL_RUN_ERROR = 'Connect a model in Settings before running bots.';
export const MODEL_RUN_CAP_RUN_ERROR =
  'This task reached the most one run may use. Send another message to continue.';
export const MODEL_REQUIRED_SEND_ERROR = 'Connect a model to start a run.';
/**
 * The summary when no rule matches. It also replaces provider responses that members may not see.
 */
export const MANAGED_RUN_ERROR = 'The model provider returned an error.';

/**
 * Taken from `RunErrorKind`, so the keys of the table below are valid kinds of a finding.
 */
type RunErrorLimit = Extract<RunErrorKind, 'key' | 'credit' | 'spending'>;
export type RunErrorPeriod = 'none' | 'daily' | 'weekly' | 'monthly';

/**
 * Complete for every kind and period, so a lookup always finds a template. "{provider}" is filled
 * in later, which lets the name be translated separately.
 */
export const RUN_ERROR_LIMIT_MESSAGES: Record<RunErrorLimit, Record<RunErrorPeriod, string>> = {
  key: {
    none: '{provider} key hit its limit.',
    daily: '{provider} key hit its daily limit.',
    weekly: '{provider} key hit its weekly limit.',
    monthly: '{provider} key hit its monthly limit.',
  },
  credit: {
    none: '{provider} reached its credit limit.',
    daily: '{provider} reached its daily credit limit.',
    weekly: '{provider} reached its weekly credit limit.',
    monthly: '{provider} reached its monthly credit limit.',
  },
  spending: {
    none: '{provider} reached its spending limit.',
    daily: '{provider} reached its daily spending limit.',
    weekly: '{provider} reached its weekly spending limit.',
    monthly: '{provider} reached its monthly spending limit.',
  },
};
