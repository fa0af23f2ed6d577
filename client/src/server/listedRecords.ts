import type { ProcedureName, ProcedureReply } from '@wemblix/schema/contract';
import { isRecord } from '../state/fields';

// Lists are searched, sorted and grouped before any row is rendered: a single malformed record,
// such as from a server of another version, would break the whole list.

/** A sample of a type: '' stands for any string, a list with one item for any list of such records. */
type Sample<Value> = [Value] extends [string]
  ? ''
  : [Value] extends [readonly (infer Item)[]]
    ? readonly [] | readonly [Sample<Item>]
    : [Value] extends [object]
      ? { readonly [Field in keyof Value]?: Sample<Value[Field]> }
      : never;

/**
 * Fields by which list records are identified, searched and sorted. Records that lack one are
 * omitted. Leave out what only the row renders (rows have their own error boundary) and lists that
 * are sent back to the server, which would delete the omitted records.
 */
const REPLIES: { readonly [Name in ProcedureName]?: Sample<ProcedureReply<Name>> } = {
  'agentSkills/list': [{ id: '', name: '', description: '' }],
  'approvalRules/list': [{}],
  'artifacts/listSpace': { items: [{ id: '' }] },
  'availability/items': [{ id: '', name: '', availability: {} }],
  'capabilities/list': [{ id: '', name: '', source: '', config: {} }],
  'connections/catalog': [{ connectorId: '', slug: '', name: '' }],
  'connections/list': [{ id: '' }],
  'connections/tools': [{ name: '' }],
  'marketplace/catalog': {
    entries: [
      { id: '', name: '', displayName: '', description: '', source: '', keywords: [], domains: [] },
    ],
  },
  'mcp/servers/list': [{ id: '', name: '' }],
  'memory/list': [{ id: '' }],
  'messaging/installations/list': { installations: [{ id: '' }] },
  'models/credentials': [{ id: '', provider: '' }],
  'models/forRole': [{ id: '', provider: '', label: '' }],
  'models/list': [{ id: '', provider: '', label: '' }],
  'operator/overview': { reports: [{ id: '' }], prepared: [{ id: '' }] },
  'operator/supports': { supports: [{ id: '' }] },
  'operator/tenants': { tenants: [{ id: '' }] },
  'organizations/list': { organizations: [{ id: '', name: '', spaceIds: [] }] },
  'pages/list': { items: [{ id: '' }] },
  'scratchpad/list': [{ id: '' }],
  'search/query': { hits: [{ kind: '', title: '', snippet: '' }] },
  'spaces/listTemplates': [{ id: '', name: '', bots: [] }],
  'spaces/presets': [{ id: '', label: '', members: [{ name: '', role: '' }] }],
  'tickets/list': { tickets: [{ id: '' }] },
  'vault/list': [{ name: '' }],
  'voice/catalog': [{ id: '', name: '' }],
  'voice/credentials': [{ id: '', provider: '' }],
  'voice/voices': [{ id: '', label: '' }],
};

function isLike(value: unknown, sample: unknown): boolean {
  if (Array.isArray(sample)) return Array.isArray(value);
  if (!isRecord(sample)) return typeof value === typeof sample;
  return (
    isRecord(value) && Object.keys(sample).every((field) => isLike(value[field], sample[field]))
  );
}

function withoutMalformed(value: unknown, sample: unknown): unknown {
  if (Array.isArray(value) && Array.isArray(sample) && sample.length > 0)
    return value
      .filter((item) => isLike(item, sample[0]))
      .map((item) => withoutMalformed(item, sample[0]));
  if (!isRecord(value) || !isRecord(sample)) return value;
  const lists = Object.keys(sample).filter((field) => Array.isArray(value[field]));
  if (lists.length === 0) return value;
  const changed = lists.map((field) => [field, withoutMalformed(value[field], sample[field])]);
  return { ...value, ...Object.fromEntries(changed) };
}

/** Returns the response without malformed records. */
export const listedRecords = (procedure: ProcedureName, reply: unknown): unknown =>
  withoutMalformed(reply, REPLIES[procedure]);
