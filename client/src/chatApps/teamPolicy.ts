import {
  type AutomatedSender,
  type AutomatedSenderPolicies,
  AutomatedSenderPoliciesSchema,
  type AutomatedSenderPolicy,
  type AutomatedSenderPolicyMode,
} from '@wemblix/schema/spaces';
import * as v from 'valibot';

/** To what a bot replies in a team's conversation: as it does everywhere, to all, or to mentions. */
export type ListenMode = 'inherit' | 'listen' | 'mentions';

export function listenMode(ambient: boolean | null | undefined): ListenMode {
  if (ambient === null || ambient === undefined) return 'inherit';
  return ambient ? 'listen' : 'mentions';
}

export const ambientValue = (mode: ListenMode): boolean | null =>
  mode === 'inherit' ? null : mode === 'listen';

/** In the order in which they are offered. */
export const AUTOMATED_SENDER_MODES = [
  'ignore',
  'rollup',
  'action',
  'user',
] as const satisfies readonly AutomatedSenderPolicyMode[];

export const DEFAULT_ROLLUP_HOURS = 6;
const MAX_ROLLUP_HOURS = 30 * 24;

/** Those with a policy, though they may be gone, and those seen in the room. */
export function roomAutomatedSenders(
  policies: AutomatedSenderPolicies,
  senders: readonly AutomatedSender[],
): AutomatedSender[] {
  const known = new Map(Object.entries(policies).map(([id, { name }]) => [id, { id, name }]));
  for (const sender of senders) known.set(sender.id, sender);
  return [...known.values()]
    .map(({ id, name }) => ({ id, name: name || id }))
    .sort((one, other) => one.name.localeCompare(other.name));
}

/** The ids come from outside: one may be called like a property that every object has. */
const ownPolicy = (policies: AutomatedSenderPolicies, { id }: AutomatedSender) =>
  Object.hasOwn(policies, id) ? policies[id] : undefined;

export const senderPolicy = (
  policies: AutomatedSenderPolicies,
  sender: AutomatedSender,
): AutomatedSenderPolicy => ownPolicy(policies, sender) ?? { name: sender.name, mode: 'ignore' };

export function withSenderMode(
  policies: AutomatedSenderPolicies,
  sender: AutomatedSender,
  mode: AutomatedSenderPolicyMode,
): AutomatedSenderPolicies {
  const { id, name } = sender;
  if (mode !== 'rollup') return { ...policies, [id]: { name, mode } };
  const { rollupHours = DEFAULT_ROLLUP_HOURS } = senderPolicy(policies, sender);
  return { ...policies, [id]: { name, mode, rollupHours } };
}

export function withRollupHours(
  policies: AutomatedSenderPolicies,
  { id, name }: AutomatedSender,
  hours: number,
): AutomatedSenderPolicies {
  const rollupHours = Number.isFinite(hours)
    ? Math.min(Math.max(Math.round(hours), 1), MAX_ROLLUP_HOURS)
    : DEFAULT_ROLLUP_HOURS;
  return { ...policies, [id]: { name, mode: 'rollup', rollupHours } };
}

/** The policies with the hours that were typed for senders whose posts are still to be grouped. */
export const withTypedHours = (
  policies: AutomatedSenderPolicies,
  senders: readonly AutomatedSender[],
  typedHours: ReadonlyMap<string, string>,
): AutomatedSenderPolicies =>
  senders.reduce((changed, sender) => {
    const typed = typedHours.get(sender.id);
    return typed !== undefined && senderPolicy(changed, sender).mode === 'rollup'
      ? withRollupHours(changed, sender, Number(typed))
      : changed;
  }, policies);

/** The server refuses too many as well, but without a word on what is wrong. */
export function requireFewPolicies(policies: AutomatedSenderPolicies): void {
  const { issues } = v.safeParse(AutomatedSenderPoliciesSchema, policies);
  const tooMany = issues?.find(({ type }) => type === 'max_entries');
  if (tooMany) throw new Error(tooMany.message);
}
