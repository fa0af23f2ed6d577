/*
 * Checks the limits and cross-field rules of several space schemas, and the parsing of ticket
 * references. The table test runs safeParse and compares the complete list of issue texts, so an
 * additional or reworded issue fails too. The other tests compare parsed values.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import {
  AutomatedSenderPoliciesSchema,
  ExternalConversationPolicySchema,
} from './externalConversations';
import { SpaceTeamMemberInputSchema } from './newSpace';
import { GetTicketInput, parseTicketRef, RenameBoardInput } from './tickets';

const policy = { name: 'Alerts', mode: 'ignore' };
/**
 * Builds a record with distinct keys, sender-0 to sender-(count - 1), so that the tests at 50 and
 * 51 entries hit both sides of the limit.
 */
const policies = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`sender-${index}`, policy]));

// An empty list means that the value is accepted. Issue texts start with the path of the field, or
// with `input` if the whole value is refused. `spaceTemplateBot: 0` checks that index 0 counts as
// a chosen template although it is falsy.
test.each<[v.GenericSchema, unknown, string[]]>([
  [
    ExternalConversationPolicySchema,
    {
      teamChatAmbientEnabled: null,
      teamChatRules: null,
      automatedSenderPolicies: { ' a ': { name: 'Alerts', mode: 'rollup' } },
    },
    ['automatedSenderPolicies. a .rollupHours: Rollup policies require a frequency'],
  ],
  [AutomatedSenderPoliciesSchema, policies(50), []],
  [
    AutomatedSenderPoliciesSchema,
    policies(51),
    ['input: At most 50 automated sender policies are allowed'],
  ],
  [SpaceTeamMemberInputSchema, { name: 'Ada', spaceTemplateBot: 0 }, []],
  [
    SpaceTeamMemberInputSchema,
    { name: 'Ada', templateId: 't', spaceTemplateBot: 0 },
    ['templateId: A wemblet starts from one template'],
  ],
  [RenameBoardInput, {}, ['input: Provide a name or ticketPrefix']],
  [
    RenameBoardInput,
    { ticketPrefix: '1OPS' },
    ['ticketPrefix: Prefix must start with a letter and contain only letters and digits'],
  ],
  [GetTicketInput, { ref: 'OPS-1' }, []],
  [GetTicketInput, {}, ['input: Provide exactly one of id or ref']],
  [GetTicketInput, { id: 't', ref: 'OPS-1' }, ['input: Provide exactly one of id or ref']],
])('case %#: a record is accepted, or refused with its message', (schema, value, issues) => {
  // A successful safeParse has no issues, hence the fallback to an empty list.
  expect(issueTexts(v.safeParse(schema, value).issues ?? [])).toEqual(issues);
});

test('sender ids are trimmed, and the last policy of a sender is used', () => {
  // Differs from `policy` only in its mode, which shows which of the two entries survived once
  // both keys have become "a".
  const later = { name: 'Alerts', mode: 'action' };
  expect(v.parse(AutomatedSenderPoliciesSchema, { a: policy, ' a ': later })).toEqual({ a: later });
});

// Covers both sides of the highest number, a leading zero, a prefix starting with a digit, and
// missing digits. An undefined prefix accepts a reference of any board.
test.each([
  [' ops-12 ', 'Ops', { prefix: 'OPS', number: 12 }],
  ['ops-12', 'DEV', null],
  ['OPS-2147483647', undefined, { prefix: 'OPS', number: 2_147_483_647 }],
  ['OPS-2147483648', undefined, null],
  ['OPS-012', undefined, null],
  ['1OPS-3', undefined, null],
  ['OPS-', undefined, null],
])('the ticket reference "%s", expected in %s', (text, prefix, reference) => {
  expect(parseTicketRef(text, prefix)).toEqual(reference);
});
