/*
 * Passes replies with broken records through the filter and compares what is left. Only the fields
 * in a procedure's sample decide whether a record stays; a reply without a sample, or without the
 * expected list, comes back as it was.
 */
import type { ProcedureName } from '@wemblix/schema/contract';
import { anApp, aPlugin } from '../testing';
import { listedRecords } from '.';

/**
 * The sample for vault/list asks only for a name, so an unknown auth type must not hide the entry.
 */
const secret = { name: 'shop', auth: { type: 'of a newer server' } };
const aSkill = { id: 'b', name: 'tea', description: 'Makes tea' };
const member = { name: 'Ivy', role: 'Sales' };
/**
 * A nested list only has to be a list for its parent to stay. Its own items are filtered
 * afterwards, so the preset loses the nameless member but is kept.
 */
const preset = { id: 'sales', label: 'Sales', members: [member] };

test.each<[ProcedureName, sent: unknown, listed: unknown]>([
  ['agentSkills/list', [{ id: 'a', name: 'rota' }, aSkill], [aSkill]],
  ['vault/list', [secret, { title: 'Shop' }, null, 'shop'], [secret]],
  ['connections/catalog', [{ ...anApp(), name: undefined }, anApp()], [anApp()]],
  [
    'marketplace/catalog',
    { entries: [{ ...aPlugin(), keywords: null }, aPlugin()], skippedEntries: 1 },
    { entries: [aPlugin()], skippedEntries: 1 },
  ],
  ['spaces/presets', [{ ...preset, members: [{ role: 'Sales' }, member] }], [preset]],
  // Its lists are sent back to the server.
  ['models/role', { backups: [{}] }, { backups: [{}] }],
  ['search/query', { hits: null }, { hits: null }],
  ['voice/voices', undefined, undefined],
])('%s omits malformed records', (procedure, sent, listed) => {
  expect(listedRecords(procedure, sent)).toEqual(listed);
});
