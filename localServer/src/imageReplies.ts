/*
 * Acts out a bot that proposes an image, lets the user adjust the plan, asks for approval and then
 * posts the pictures. The two questions chain through their next callbacks: askToPlan leads to
 * askToMake, which leads to paints or back to askToPlan. A denial, or a plan answer without a
 * usable selection, ends with the same short reply. Nothing is remembered here between the steps;
 * the request and the selection travel along as arguments.
 */
import { imageSlots, resolveImagePlanAnswer } from '@wemblix/client/creative';
import type { ImageRequest, ImageSelection } from '@wemblix/schema/creative';
import type { Question, Script } from './botAtWork';
import { harbourPicture } from './sampleFiles';
import { PICTURE_ID } from './sampleTexts';
import { says } from './scripts';

// Paid images are confirmed first: a card shows the prompt and the price.

const PRICES = { low: 0.02, medium: 0.07, high: 0.19 };
const FACTS = {
  unitUsd: {
    auto: { default: 0.07, ...PRICES },
    studio: PRICES,
    creative: { low: 0.01, medium: 0.04, high: 0.1201 },
  },
  labels: {
    formats: {},
    qualities: { low: 'Low (1024 × 1024)', medium: 'Medium (1024 × 1024)', high: 'High (2K)' },
    engines: {},
  },
};

/**
 * The grid flag swaps the offer: with it, the auto engine, brand logos and versions are left out
 * and quantities come in. Both kinds start with one version of an Instagram post selected.
 */
const plan = (botId: string, grid: boolean): ImageRequest => ({
  ...FACTS,
  stage: 'plan',
  planId: `plan-${Date.now()}`,
  creativeDirection: 'The harbour at dusk, warm lights in the café windows',
  description: 'An invitation for Thursday, to print and to post.',
  artwork: {
    headline: 'Dinner by the water',
    adStyle: 'editorial',
    emphasis: 'by the water',
    accent: '#F5A03C',
  },
  reference: { name: 'Harbour.png', artifactId: PICTURE_ID, mimeType: 'image/png' },
  referenceMode: 'edit',
  selection: { formats: ['instagram-post'], versions: 1 },
  offer: {
    formats: ['instagram-post', 'instagram-story', 'flyer-a4'],
    ...(grid
      ? {
          grid: {
            engines: ['studio', 'creative'],
            qualities: ['low', 'medium', 'high'],
            quantities: true,
          },
        }
      : {
          brandLogos: {
            assets: [{ artifactId: 'artifact-logo', name: 'Harbour Café' }],
            uploadTo: { botId },
          },
          versions: true,
          qualities: ['low', 'medium', 'high'],
          engines: ['auto', 'studio', 'creative'],
        }),
  },
});

const denied = says('All right, no images then.');

function askToPlan(request: ImageRequest): Question {
  const chosen = (answer: string) => resolveImagePlanAnswer(request, answer);
  return {
    ask: {
      kind: 'ask',
      status: 'pending',
      text: 'Choose what to make',
      imageRequest: request,
    },
    // An answer that yields no selection leaves the one from the request, so the answered card
    // still shows a choice.
    changesOnAnswer: (answer) => ({
      imageRequest: { ...request, selection: chosen(answer) ?? request.selection },
    }),
    next: (answer) => {
      const selection = chosen(answer);
      if (!selection) return denied;
      return async (bot) => {
        await bot.think();
        return askToMake(request, selection);
      };
    },
  };
}

function askToMake(planned: ImageRequest, selection: ImageSelection): Question {
  // The review card drops the offer and the earlier selection but keeps prices, labels and
  // artwork. The planned request itself stays whole, because a revision has to offer the same
  // choices again.
  const { offer: _, previousSelection: __, ...facts } = planned;
  return {
    ask: {
      kind: 'ask',
      status: 'pending',
      text: 'Review before generate_image',
      approvalEffectId: `effect-${Date.now()}`,
      imageRequest: {
        ...facts,
        stage: 'review',
        selection,
        prompt:
          'A harbour at dusk seen from the terrace of a small café: paper lanterns, long tables, calm water. Warm light, soft grain, room for a headline at the top.',
      },
    },
    next: (answer) => {
      if (answer === 'deny') return denied;
      // Answers other than the bare word deny must be JSON text. The phase "revise" reopens the
      // plan under a new id and hands over this selection as the previous one; other phases start
      // the painting.
      if (JSON.parse(answer).phase === 'revise')
        return async () =>
          askToPlan({ ...planned, planId: `plan-${Date.now()}`, previousSelection: selection });
      return paints(imageSlots(selection).length);
    },
  };
}

const paints =
  (total: number): Script =>
  async (bot, world) => {
    const thread = world.threadWithId(bot.threadId);
    // A selection with three slots posts three messages, "Version 1 of 3" to "Version 3 of 3",
    // which all show the same sample picture under different file names.
    for (let index = 1; index <= total; index += 1) {
      await bot.use('create_image', 'Painting.');
      thread?.post({
        role: 'bot',
        botId: bot.botId,
        blocks: [
          { kind: 'text', text: `Version ${index} of ${total}`, imageVersion: { index, total } },
          {
            kind: 'image',
            artifactId: PICTURE_ID,
            mimeType: 'image/png',
            name: `generated-${index}.png`,
          },
        ],
      });
    }
    return undefined;
  };

export const plansImages =
  ({ grid = false } = {}): Script =>
  async (bot, world) => {
    // The plan refers to PICTURE_ID, so this call comes before the card is shown. The bot must
    // already be in the world, as its space is read without a check.
    harbourPicture(world, world.bots.get(bot.botId)!.spaceId);
    await bot.think();
    await bot.say('I have an idea for the invitation.');
    return askToPlan(plan(bot.botId, grid));
  };
