/**
 * Records that carry the session token or the access headers of a gateway. A browser has no
 * keychain, so they live as long as their tab: long enough for a reload, and gone from the disk
 * when the tab is closed. Everything else is a preference and stays. A new record with a secret in
 * it has to be named here.
 */
const TAB_RECORDS = new Set([
  'wemblet.session_token',
  'wemblet.integrations-scope',
  'wemblet.artifact-cache-session',
  'wemblet.server_headers',
  // No secret, but it says where the token may go: another tab must not change it.
  'wemblet.api_base',
  // Spaces of that server: the one of another tab would get to hear their names.
  'wemblet.space_id',
  'wemblet.space_rollback',
  'wemblet.org_spaces',
]);

function storageOf(name: string): Storage {
  if (!/^[\w.-]+$/.test(name)) throw new Error(`Not a name for a stored record: "${name}"`);
  return TAB_RECORDS.has(name) ? sessionStorage : localStorage;
}

export const readStoredNow = (name: string): string | null => storageOf(name).getItem(name);

export const writeStoredNow = (name: string, value: string): void =>
  storageOf(name).setItem(name, value);

export const readStored = async (name: string): Promise<string | null> => readStoredNow(name);

export const writeStored = async (name: string, value: string): Promise<void> =>
  writeStoredNow(name, value);

export const deleteStored = async (name: string): Promise<void> => storageOf(name).removeItem(name);
