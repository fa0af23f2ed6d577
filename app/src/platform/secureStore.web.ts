/**
 * Records with the session token or the access headers of a gateway. Browsers have no keychain, so
 * these are kept in `sessionStorage`: they survive a reload and are deleted when the tab closes.
 * All other records are preferences in `localStorage`. Add every new record that contains a secret.
 */
const TAB_RECORDS = new Set([
  'wemblet.session_token',
  'wemblet.integrations-scope',
  'wemblet.artifact-cache-session',
  'wemblet.server_headers',
  'wemblet.return',
  // Not a secret, but the server that receives the token: another tab must not change it.
  'wemblet.api_base',
  // Spaces of that server, whose ids would be sent to the server of another tab.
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
