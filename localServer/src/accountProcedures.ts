/*
 * Answers the calls about a person's account: profile, safety, AI consent, usage, link sites,
 * onboarding and notifications. Handlers take the `World` from their context and change it in
 * place, so what one call stores a later one reports: accepted terms and the survey flag, for
 * example, come back through `me`. Preferences and refusals belong to the world, not to an
 * account, so accounts that share a world share them. Onboarding writes into a bot's chat instead.
 * Calls with no state to keep, such as push registration, just return `done`.
 */
import { ORPCError } from '@orpc/server';
import { urlSite } from '@wemblix/client/markdown';
import { aMe } from '@wemblix/client/testing';
import {
  AI_DISCLOSURE_VERSION,
  type AiRecipient,
  type Me,
  type UsageSummary,
} from '@wemblix/schema/account';
import type { Account } from './accounts';
import { FIRST_USE } from './askReplies';
import { appConnected } from './connections';
import { anybody, done, signedIn } from './context';
import type { World } from './world';

/**
 * `allowed` is left out because it depends on the world; `consent` adds it. The keys are what
 * `refusedRecipients` holds, so changing one here drops a refusal stored under the old key.
 */
const RECIPIENTS: Omit<AiRecipient, 'allowed'>[] = [
  { key: 'model:hosted', name: 'Hosted models', use: 'model', detail: 'Runs your bots.' },
  {
    key: 'memory:hosted',
    name: 'Hosted memory',
    use: 'memory',
    detail: 'Keeps their memories.',
  },
  {
    key: 'voice:hosted',
    name: 'Hosted voices',
    use: 'voice',
    detail: 'Hears and speaks.',
    privacyUrl: 'https://voices.example/privacy',
  },
];
/**
 * The world stores refusals, not permissions, so a recipient counts as allowed until its key is
 * refused. With an empty set all recipients are reported as allowed.
 */
const consent = ({ refusedRecipients }: World) => ({
  scope: 'account',
  version: AI_DISCLOSURE_VERSION,
  recipients: RECIPIENTS.map((recipient) => ({
    ...recipient,
    allowed: !refusedRecipients.has(recipient.key),
  })),
});

/**
 * Builds the profile that both `me` and a preference update return, so the client gets the same
 * shape from either.
 */
const user = (account: Account, world: World, spaceId: string): Me => {
  const { userId, email, name } = account;
  const { primary } = world.models.roleView('main');
  const models = {
    modelsManaged: false,
    needsModel: world.models.needsModel(),
    defaultProvider: primary?.provider ?? null,
    defaultModel: primary?.modelId ?? null,
  };
  // Preferences are spread last, so a preference wins over an account or model field of the same
  // name.
  return aMe({ userId, email, name, spaceId, ...models, ...world.preferences });
};

/** Assumes three calls of one model per run, and a few calls of a voice. */
function usageOf({ jobs }: World): UsageSummary {
  // With 10 jobs the large model gets 30 calls: 72000 input, 5400 output and 77400 total tokens,
  // for $0.36. The total factor 2580 is the sum of 2400 and 180, so change the three together.
  const used = (provider: string, model: string, modelCalls: number, costPerCall: number) => ({
    provider,
    model,
    modelCalls,
    inputTokens: 2400 * modelCalls,
    outputTokens: 180 * modelCalls,
    totalTokens: 2580 * modelCalls,
    costUsd: costPerCall * modelCalls,
  });
  // Voice calls are rounded up: 1 to 5 jobs give one call, 6 give two. Without jobs both entries
  // have zero calls and are filtered out, so the list is empty.
  const models = [
    used('hosted', 'house-large', 3 * jobs.length, 0.012),
    used('elevenlabs', 'eleven_flash_v2', Math.ceil(jobs.length / 5), 0.001),
  ].filter(({ modelCalls }) => modelCalls > 0);
  // Starts at 0, so an empty model list gives zero totals instead of an error.
  const sum = (read: (model: (typeof models)[number]) => number) =>
    models.reduce((total, model) => total + read(model), 0);
  // `runs` counts jobs, not model calls. 10 jobs are 10 runs, but 32 calls and 82560 tokens over
  // both models.
  return {
    runs: jobs.length,
    inputTokens: sum(({ inputTokens }) => inputTokens),
    outputTokens: sum(({ outputTokens }) => outputTokens),
    totalTokens: sum(({ totalTokens }) => totalTokens),
    costUsd: sum(({ costUsd }) => costUsd),
    models,
  };
}

/** Answers the first question of a new bot. */
function chooseFocus(world: World, spaceId: string, botId: string, answerId: string) {
  const { thread } = world.chat({ botId }, spaceId);
  // Only the first block of a message is looked at, and the latest match wins, so an older
  // question stays as it is when the bot was asked twice.
  const message = thread.messages().findLast(({ blocks }) => blocks[0]?.kind === 'choice');
  // Replaces the whole content of the message with a copy of the question plus the answer, which
  // leaves the shared `FIRST_USE` unchanged. The id is stored as given, so `_dismissed` works
  // although no option has it. Without a question in the thread nothing is edited.
  if (message) thread.edit(message.id, [{ ...FIRST_USE, answerId }]);
  return done;
}

const { aiConsent, analytics, me, notifications, onboarding, preferences, safety } = signedIn;
const { trustedLinkSites, usage } = signedIn;

export const accountProcedures = {
  health: anybody.health.handler(() => ({ ok: true, version: '1.0.0' })),
  me: me.handler(({ context: { account, world, spaceId } }) => user(account, world, spaceId)),
  preferences: {
    update: preferences.update.handler(({ context: { account, world, spaceId }, input }) => {
      // Merges into the existing object, so fields missing from the input keep their values. The
      // profile is built afterwards and shows the new ones.
      Object.assign(world.preferences, input);
      return user(account, world, spaceId);
    }),
  },
  safety: {
    acceptTerms: safety.acceptTerms.handler(({ context: { world } }) => {
      world.preferences.contentTermsAccepted = true;
      return { accepted: true };
    }),
    report: safety.report.handler(({ context: { world }, input }) => {
      // The report is added before the id is made, so the first one is `report-1`. Ids stay unique
      // as long as reports are only appended.
      world.reports.push(input);
      return { id: `report-${world.reports.length}` };
    }),
    block: safety.block.handler(({ context: { world }, input: { targetKind, targetId } }) => {
      // Blocking a connection is acknowledged but not recorded, so it won't appear in `blocks`.
      // Other targets are keyed by id, and blocking one again just overwrites its kind.
      if (targetKind !== 'connection') world.blocks.set(targetId, targetKind);
      return done;
    }),
    unblock: safety.unblock.handler(({ context: { world }, input }) => {
      world.blocks.delete(input.targetId);
      return done;
    }),
    blocks: safety.blocks.handler(({ context: { world } }) => ({
      blocks: [...world.blocks].map(([targetKey, targetKind]) => ({ targetKind, targetKey })),
    })),
  },
  analytics: { screen: analytics.screen.handler(() => done) },

  aiConsent: {
    status: aiConsent.status.handler(({ context: { world } }) => consent(world)),
    allow: aiConsent.allow.handler(({ context: { world }, input }) => {
      for (const key of input.keys) world.refusedRecipients.delete(key);
      return consent(world);
    }),
    revoke: aiConsent.revoke.handler(({ context: { world }, input }) => {
      // A null key refuses all recipients. Going through the known list means that an unknown key
      // adds nothing.
      for (const { key } of RECIPIENTS)
        if (input.key === null || input.key === key) world.refusedRecipients.add(key);
      return consent(world);
    }),
  },

  usage: { summary: usage.summary.handler(({ context: { world } }) => usageOf(world)) },
  trustedLinkSites: {
    list: trustedLinkSites.list.handler(({ context: { world } }) => [...world.trustedSites].sort()),
    trust: trustedLinkSites.trust.handler(({ context: { world }, input }) => {
      // Trust is kept per site, not per URL. An address that yields no site is refused before
      // anything is stored.
      const site = urlSite(input.url);
      if (!site) throw new ORPCError('BAD_REQUEST', { message: 'This is no web address' });
      world.trustedSites.add(site);
      return { site };
    }),
    remove: trustedLinkSites.remove.handler(({ context: { world }, input }) => {
      // Expects the site as `trust` returned it, not a full URL.
      world.trustedSites.delete(input.site);
      return done;
    }),
  },

  onboarding: {
    signupSurvey: onboarding.signupSurvey.handler(({ context: { world } }) => {
      world.preferences.needsSignupSurvey = false;
      return done;
    }),
    start: onboarding.start.handler(({ context: { world, spaceId }, input }) => {
      const text = 'Hi! I am new here. Tell me what I can do for you.';
      world.chat(input, spaceId).thread.post({ role: 'bot', blocks: [{ kind: 'text', text }] });
      return done;
    }),
    promptFocus: onboarding.promptFocus.handler(({ context: { world, spaceId }, input }) => {
      // The question has to be the first block, because `chooseFocus` finds it there.
      world.chat(input, spaceId).thread.post({ role: 'bot', blocks: [FIRST_USE] });
      return done;
    }),
    appConnected: onboarding.appConnected.handler(({ context: { world, spaceId }, input }) => {
      // This calls the imported function, not the property of the same name.
      appConnected(world, spaceId, input);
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
    subscribeCalls: notifications.subscribeCalls.handler(({ context: { world }, signal }) =>
      world.botCalls.follow(signal),
    ),
    declineIncomingCall: notifications.declineIncomingCall.handler(
      ({ context: { world }, input }) => {
        world.botCalls.resolve(input.callId, 'declined');
        return done;
      },
    ),
  },
};
