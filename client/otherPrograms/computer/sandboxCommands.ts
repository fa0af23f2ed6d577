// Runs commands on the computers of bots.

export const DEFAULT_SANDBOX_COMMAND_TIMEOUT_MS = 300_000;
export const MAX_SANDBOX_COMMAND_TIMEOUT_MS = 3_600_000;

const isTimeout = (value: unknown): value is number =>
  Number.isInteger(value) &&
  (value as number) >= 1 &&
  (value as number) <= MAX_SANDBOX_COMMAND_TIMEOUT_MS;

const timeoutOrDefault = (value: number) =>
  isTimeout(value) ? value : DEFAULT_SANDBOX_COMMAND_TIMEOUT_MS;

/** The default timeout of commands, from the environment of the server. */
export const sandboxCommandTimeoutMs = (
  env: Record<string, string | undefined> = process.env,
): number => timeoutOrDefault(Number(env.SANDBOX_COMMAND_TIMEOUT_MS));

/** Returns the requested timeout if it is within the limits, else the fallback. */
export function boundedSandboxCommandTimeoutMs(requested: unknown, fallback?: number): number {
  if (isTimeout(requested)) return requested;
  return fallback === undefined ? sandboxCommandTimeoutMs() : timeoutOrDefault(fallback);
}

/** An idempotent shell command that authorizes an SSH key. */
export function sshAuthorizeCommand(key: string): string {
  if (!key || /['\r\n]/.test(key))
    throw new Error('An SSH public key to authorize is one line without single quotes');
  const file = '~/.ssh/authorized_keys';
  return [
    'mkdir -p ~/.ssh',
    'chmod 700 ~/.ssh',
    `touch ${file}`,
    `{ grep -qxF -- '${key}' ${file} || printf '\\n%s\\n' '${key}' >> ${file}; }`,
    `chmod 600 ${file}`,
  ].join(' && ');
}
