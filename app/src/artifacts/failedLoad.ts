import { errorText, hasServerFailed } from '@wemblix/client/server';

/** Why something could not be loaded. */
export interface FailedLoad {
  failure: string;
  /** It may be there at the next try. */
  mayPass: boolean;
}

export const failedLoad = (error: unknown, fallback: string): FailedLoad => ({
  failure: errorText(error, fallback),
  mayPass: hasServerFailed(error),
});
