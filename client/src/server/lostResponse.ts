let session = 0;

/** Called when the user or the server changes: earlier tasks must not send further requests. */
export const endSessionTasks = (): void => {
  session += 1;
};

/**
 * For tasks of several requests. The returned function returns false after a change of user or server,
 * but not after a new token of the same user.
 */
export function captureSession(): () => boolean {
  const own = session;
  return () => own === session;
}

const RETRY_WINDOW_MS = 15_000;

/**
 * Call this when sending a request. The returned function returns false once it is too late for a retry,
 * since the user may have changed the same on another device. Uses the wall clock, as other clocks stop
 * while the device sleeps. If that was set back, the age is unknown, which counts as too late.
 */
export function startRetryWindow(): () => boolean {
  const start = Date.now();
  return () => {
    const age = Date.now() - start;
    return age >= 0 && age <= RETRY_WINDOW_MS;
  };
}

const MAX_CAUSES = 3;

/** Whether the server may have processed the request: not if it responded with a 4xx status. */
export function mayHaveArrived(error: unknown): boolean {
  let current = error;
  for (let causes = 0; causes <= MAX_CAUSES; causes += 1) {
    const { status, cause } = Object(current);
    if (typeof status === 'number') return status < 400 || status >= 500;
    if (typeof cause !== 'object') break;
    current = cause;
  }
  return true;
}

/**
 * Waits for the response to a change. If the response is lost, `findOutcome` checks whether the change
 * has taken effect. It resolves to the missing response, or to true if the caller doesn't need that.
 */
export function settleChange<Reply>(
  response: Promise<Reply>,
  findOutcome: () => Promise<boolean>,
): Promise<Reply | undefined>;
export function settleChange<Reply>(
  response: Promise<Reply>,
  findOutcome: () => Promise<Reply | undefined>,
): Promise<Reply>;
export async function settleChange<Reply>(
  response: Promise<Reply>,
  findOutcome: () => Promise<Reply | boolean | undefined>,
): Promise<Reply | undefined> {
  const isSameSession = captureSession();
  try {
    return await response;
  } catch (error) {
    const outcome =
      mayHaveArrived(error) && isSameSession() && (await findOutcome().catch(() => false));
    if (!outcome) throw error;
    return outcome === true ? undefined : outcome;
  }
}

/**
 * Waits for a deletion, which `rpc` retries after a lost response: "not found" means deleted. Only the
 * server's own error code counts, since a bare 404 may come from a proxy.
 */
export async function settleDeletion(remove: () => Promise<unknown>): Promise<void> {
  await remove().catch((error) => {
    if (Object(error).code !== 'NOT_FOUND') throw error;
  });
}
