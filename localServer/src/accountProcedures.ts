import { setTimeout } from 'node:timers/promises';
import { aMe } from '@wemblix/client/testing';
import { AI_DISCLOSURE_VERSION, type AiRecipient, type Me } from '@wemblix/schema/account';
import type { BlockOfKind } from '@wemblix/schema/thread';
import type { Account } from './accounts';
import { anybody, done, signedIn } from './context';
import type { World } from './world';

const HEARTBEAT_MS = 15_000;

const RECIPIENTS: Omit<AiRecipient, 'allowed'>[] = [
  { key: 'model:hosted', name: 'Hosted models', use: 'model', detail: 'Runs your bots.' },
  {
    key: 'memory:hosted',
    name: 'Hosted memory',
    use: 'memory',
    detail: 'Keeps their memories.',
  },
];
const consent = ({ refusedRecipients }: World) => ({
  scope: 'account',
  version: AI_DISCLOSURE_VERSION,
  recipients: RECIPIENTS.map((recipient) => ({
    ...recipient,
    allowed: !refusedRecipients.has(recipient.key),
  })),
});

const user = (account: Account, world: World, spaceId: string): Me => {
  const { userId, email, name } = account;
  return aMe({ userId, email, name, spaceId, ...world.preferences });
};

const FIRST_USE: BlockOfKind<'choice'> = {
  kind: 'choice',
  question: 'What do you want me on first?',
  options: ['A bit of everything', 'Day-to-day work', 'Inbox & email', 'Research & writing'].map(
    (label, index) => ({ id: `focus-${index}`, letter: 'ABCD'[index]!, label }),
  ),
};
/** Answers the question that a new bot asked. */
function chooseFocus(world: World, spaceId: string, botId: string, answerId: string) {
  const { thread } = world.chat({ botId }, spaceId);
  const message = thread.messages().findLast(({ blocks }) => blocks[0]?.kind === 'choice');
  if (message) thread.edit(message.id, [{ ...FIRST_USE, answerId }]);
  return done;
}

const { aiConsent, analytics, me, notifications, onboarding, preferences } = signedIn;

export const accountProcedures = {
  health: anybody.health.handler(() => ({ ok: true, version: '1.0.0' })),
  me: me.handler(({ context: { account, world, spaceId } }) => user(account, world, spaceId)),
  preferences: {
    update: preferences.update.handler(({ context: { account, world, spaceId }, input }) => {
      Object.assign(world.preferences, input);
      return user(account, world, spaceId);
    }),
  },
  analytics: { screen: analytics.screen.handler(() => done) },

  aiConsent: {
    status: aiConsent.status.handler(({ context: { world } }) => consent(world)),
    allow: aiConsent.allow.handler(({ context: { world }, input }) => {
      for (const key of input.keys) world.refusedRecipients.delete(key);
      return consent(world);
    }),
    revoke: aiConsent.revoke.handler(({ context: { world }, input }) => {
      for (const { key } of RECIPIENTS)
        if (input.key === null || input.key === key) world.refusedRecipients.add(key);
      return consent(world);
    }),
  },

  onboarding: {
    start: onboarding.start.handler(({ context: { world, spaceId }, input }) => {
      const text = 'Hi! I am new here. Tell me what I can do for you.';
      world.chat(input, spaceId).thread.post({ role: 'bot', blocks: [{ kind: 'text', text }] });
      return done;
    }),
    promptFocus: onboarding.promptFocus.handler(({ context: { world, spaceId }, input }) => {
      world.chat(input, spaceId).thread.post({ role: 'bot', blocks: [FIRST_USE] });
      return done;
    }),
    choose: onboarding.choose.handler(({ context: { world, spaceId }, input }) =>
      chooseFocus(world, spaceId, input.botId, input.optionId),
    ),
    dismissFocus: onboarding.dismissFocus.handler(({ context: { world, spaceId }, input }) =>
      chooseFocus(world, spaceId, input.botId, '_dismissed'),
    ),
  },

  notifications: {
    registerPush: notifications.registerPush.handler(() => done),
    registerCallPush: notifications.registerCallPush.handler(() => done),
    unregisterPush: notifications.unregisterPush.handler(() => done),
    /** Nobody calls here. */
    subscribeCalls: notifications.subscribeCalls.handler(async function* ({ signal }) {
      yield { type: 'incoming.calls', payload: { calls: [] } };
      while (!signal?.aborted) {
        await setTimeout(HEARTBEAT_MS, undefined, { signal, ref: false }).catch(() => {});
        yield { type: 'heartbeat' };
      }
    }),
  },
};
