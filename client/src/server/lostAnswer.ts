let session = 0;

/** Called when the session changes: nothing that began before sends another request. */
export const endSessionTasks = (): void => {
  session += 1;
};

/** For a task of several requests: false once it must not send any more. */
export function captureSession(): () => boolean {
  const own = session;
  return () => own === session;
}

const MAX_CAUSES = 3;

/** False when the error says that the server refused; else it may have done what it was asked. */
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
 * The answer to a change. Where it was lost, `look` asks what became of the change: if it has arrived,
 * that gives what the answer would have told, or true where nobody needs it.
 */
export function settleChange<Answer>(
  answer: Promise<Answer>,
  look: () => Promise<boolean>,
): Promise<Answer | undefined>;
export function settleChange<Answer>(
  answer: Promise<Answer>,
  look: () => Promise<Answer | undefined>,
): Promise<Answer>;
export async function settleChange<Answer>(
  answer: Promise<Answer>,
  look: () => Promise<Answer | boolean | undefined>,
): Promise<Answer | undefined> {
  const isSameSession = captureSession();
  try {
    return await answer;
  } catch (error) {
    const arrived = mayHaveArrived(error) && isSameSession() && (await look().catch(() => false));
    if (!arrived) throw error;
    return arrived === true ? undefined : arrived;
  }
}

/**
 * After a lost answer it is asked again: what is no longer found is deleted. The code is the server's
 * own; a bare 404 may come from something in front of it.
 */
export async function settleDeletion(remove: () => Promise<unknown>): Promise<void> {
  const removeOnce = () =>
    remove().catch((error) => {
      if (Object(error).code !== 'NOT_FOUND') throw error;
    });
  await settleChange(removeOnce(), () => removeOnce().then(() => true));
}
