import {
  type AutomatedSender,
  type AutomatedSenderPolicies,
  AutomatedSenderPoliciesSchema,
  type AutomatedSenderPolicy,
  type AutomatedSenderPolicyMode,
} from '@wemblix/schema/spaces';
import * as v from 'valibot';

/** Which messages a bot replies to: as set for the bot, all, or only mentions. */
export type ListenMode = 'inherit' | 'listen' | 'mentions';

export function listenMode(ambient: boolean | null | undefined): ListenMode {
  if (ambient === null || ambient === undefined) return 'inherit';
  return ambient ? 'listen' : 'mentions';
}

export const ambientValue = (mode: ListenMode): boolean | null =>
  mode === 'inherit' ? null : mode === 'listen';

/** In display order. */
export const AUTOMATED_SENDER_MODES = [
  'ignore',
  'rollup',
  'action',
  'user',
] as const satisfies readonly AutomatedSenderPolicyMode[];

export const DEFAULT_ROLLUP_HOURS = 6;
const MAX_ROLLUP_HOURS = 30 * 24;

/** Senders that have a policy or were seen in the conversation. */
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

/** Ids are external and may equal a property of `Object.prototype`. */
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

/** Applies the typed hours of all senders that are still in "rollup" mode. */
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

/** The server rejects too many policies, too, but without a readable error. */
export function requireFewPolicies(policies: AutomatedSenderPolicies): void {
  const { issues } = v.safeParse(AutomatedSenderPoliciesSchema, policies);
  const tooMany = issues?.find(({ type }) => type === 'max_entries');
  if (tooMany) throw new Error(tooMany.message);
}
