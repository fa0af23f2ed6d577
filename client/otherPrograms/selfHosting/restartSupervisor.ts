/*
 * Infers from environment variables which process manager, if any, will start the server again
 * after it exits, and words the matching advice for the operator.
 */
import { type Environment, processEnvironment } from './environment';

export const RESTART_SUPERVISOR_ENV = 'WEMBLET_UPDATE_RESTART_SUPERVISOR';

/** The process manager that restarts the server after it exits. */
export type RestartSupervisor =
  { kind: 'declared' | 'systemd' | 'pm2'; label: string } | { kind: 'none'; label: null };

export function detectRestartSupervisor(
  env: Environment = processEnvironment(),
): RestartSupervisor {
  // An explicit declaration wins over the detection below. A blank one is trimmed to an empty
  // string and counts as unset.
  const declared = env[RESTART_SUPERVISOR_ENV]?.trim();
  if (declared) return { kind: 'declared', label: declared };
  // systemd sets INVOCATION_ID for the services it starts.
  if (env.INVOCATION_ID?.trim()) return { kind: 'systemd', label: 'systemd' };
  // The first pm2 process has the id 0, which still counts here because environment values are
  // strings and "0" is truthy.
  if (env.pm_id?.trim() || env.PM2_HOME?.trim()) return { kind: 'pm2', label: 'pm2' };
  return { kind: 'none', label: null };
}

export const restartSupervisorAdvice = ({ kind, label }: RestartSupervisor): string =>
  kind === 'none'
    ? `No process supervisor was detected, so Wemblix will not exit on its own. Restart the API, worker, and web processes yourself, or set ${RESTART_SUPERVISOR_ENV} to the supervisor that restarts them (for example "docker" with restart: unless-stopped, or run under systemd with Restart=always).`
    : `Wemblix will exit after updating and ${label} will start it on the new code.`;
