/*
 * Builds the data that an account starts with: a filled world for the demo account, a nearly empty
 * one for a new account. createSampleWorld passes one world through its helpers, whose order
 * matters: spaces come first, then bots and groups, then routines and chats, which look up threads
 * by chat id. Times are given as minutes before now, so the data looks recent at each start.
 * addConversation turns short lines into messages, and those of bots also into runs and usage
 * events.
 */
import { aRun, aSection, aTicket } from '@wemblix/client/testing';
import { BOT_LEADER_SPAWN_KEY } from '@wemblix/schema/bots';
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { fillBotContext } from './botContext';
import { botsTalking } from './botsTalking';
import { fillMessaging } from './messaging';
import { fillModels } from './models';
import { fillOwnSettings } from './ownSettings';
import { fillPlugins } from './plugins';
import { fillFiles, harbourPicture } from './sampleFiles';
import { fillPages } from './samplePages';
import { fillRoutines } from './sampleRoutines';
import { TABLE } from './sampleTexts';
import { WALLET_PROVIDER } from './wallet';
import { createWorld, type World } from './world';

const HOME = 'space-home';
const STUDIO = 'space-studio';
const CAFE = 'space-cafe';

/**
 * ago(2 * HOUR) is 120 minutes, or 7,200,000 ms, before the moment of the call. The clock is read
 * anew each time, so two equal calls can differ slightly.
 */
const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
const HOUR = 60;
/**
 * Counts 1440 minutes because ago takes minutes, whereas DAY in sampleRoutines.ts counts
 * milliseconds.
 */
const DAY = 24 * HOUR;

/** Minutes ago, author and content of a message. */
export type Line = [minutes: number, who: 'user' | string, said: string | MessageBlock[]];

/** Adds past messages to a chat; those of bots include completed runs. */
export function addConversation(world: World, chatId: string, lines: readonly Line[]) {
  // An unknown chat id makes this function throw, so the bot or group has to be added before.
  // Lines are posted in the given order without sorting, so list the oldest first.
  const thread = world.threads.get(chatId)!;
  let prompt = '';
  for (const [minutes, who, said] of lines) {
    const createdAt = ago(minutes);
    const blocks: MessageBlock[] = typeof said === 'string' ? [{ kind: 'text', text: said }] : said;
    if (who === 'user') {
      // Each job stores the last text of the user as its prompt. A user message made of blocks
      // leaves the earlier prompt in place, and a bot that speaks first gets an empty one.
      prompt = typeof said === 'string' ? said : prompt;
      thread.post({ role: 'user', blocks, createdAt });
      continue;
    }
    // The cursor, read before the reply is posted, goes into the id to tell apart several runs in
    // one chat. Start and completion share the time of the message, so the run lasts zero seconds.
    const run = aRun({
      id: `run-${chatId}-${thread.cursor()}`,
      botId: who,
      threadId: thread.id,
      status: 'completed',
      createdAt,
      startedAt: createdAt,
      completedAt: createdAt,
    });
    // The job, the message and the usage event carry the same run id, which ties the reply to its
    // run.
    world.jobs.push({ run, prompt });
    thread.post({ role: 'bot', botId: who, runId: run.id, blocks, createdAt });
    thread.happen({ type: 'usage.recorded', botId: who, runId: run.id, createdAt });
  }
  // Past messages count as read. To leave a chat unread, mark it after this call, as talk does.
  thread.markRead();
}

function addBots(world: World) {
  // own is spread last, so it adds fields such as the colour and can replace defaults such as the
  // creation 90 days ago. The id gets its prefix here: mira becomes bot-mira, which the
  // conversations use as chat id.
  const addBot = (id: string, name: string, role: string, spaceId: string, own = {}) =>
    world.addBot({ id: `bot-${id}`, name, role, spaceId, createdAt: ago(90 * DAY), ...own });
  const money = aSection();
  const clients = aSection({ id: 'section-clients', name: 'Clients', position: 1 });
  // The sections are created before the bots because Otto and Nils refer to money.id. If HOME were
  // not in the world yet, this line would skip them without an error.
  world.spaces.get(HOME)?.sections.push(money, clients);

  addBot('mira', 'Mira', 'Research', HOME, {
    color: '#FF5EB1::shape_0',
    pinned: true,
    spawnKey: BOT_LEADER_SPAWN_KEY,
    description: 'Finds things out and keeps the others informed',
    teamChatRules: 'Stay brief, and leave prices to Otto.',
  });
  addBot('otto', 'Otto', 'Bookkeeping', HOME, {
    color: '#F5A03C::shape_3',
    sectionId: money.id,
  });
  addBot('juno', 'Juno', 'Travel', HOME, { color: '#6A6BF5::shape_5', notifyOnFinish: false });
  addBot('nils', 'Nils', 'Purchasing', HOME, {
    color: '#3EC5A8::shape_7',
    sectionId: money.id,
    pausedAt: ago(3 * DAY),
  });
  addBot('pixel', 'Pixel', 'Design', STUDIO, { color: '#D9508A::shape_2', workspace: 'design' });
  addBot('wren', 'Wren', 'Social media', STUDIO, { color: '#3B82F6::shape_9', workspace: 'video' });
  addBot('sol', 'Sol', 'Orders', CAFE, {
    color: '#F2622A::shape_4',
    spawnKey: BOT_LEADER_SPAWN_KEY,
  });
  addBot('tess', 'Tess', 'Guest letters', CAFE, { color: '#9B5CF6::shape_6' });
  addBot('basil', 'Basil', 'Garden', HOME, {
    color: '#3EC5A8::shape_1',
    archivedAt: ago(20 * DAY),
  });
  addBot('fern', 'Fern', 'Newsletter', STUDIO, {
    color: '#9B5CF6::shape_8',
    archivedAt: ago(40 * DAY),
  });

  const botIds = ['bot-mira', 'bot-otto', 'bot-juno'];
  world.addGroup({ id: 'group-launch', name: 'Launch', botIds, createdAt: ago(30 * DAY) });
  world.addGroup({
    id: 'group-spring',
    name: 'Spring campaign',
    spaceId: STUDIO,
    botIds: ['bot-pixel', 'bot-fern'],
    createdAt: ago(80 * DAY),
    archivedAt: ago(35 * DAY),
  });
  world.addGroup({
    id: 'group-menu',
    name: 'Autumn menu',
    spaceId: CAFE,
    botIds: ['bot-sol', 'bot-tess'],
    createdAt: ago(14 * DAY),
  });
}

function talk(world: World) {
  // The picture comes first, as the image block below needs its id. It has the age of the user's
  // request, four minutes before the reply that shows it.
  const { id, mimeType, name } = harbourPicture(world, HOME, ago(DAY));

  addConversation(world, 'bot-mira', [
    [3 * DAY, 'user', 'We need twelve new chairs. Who has good ones?'],
    [
      3 * DAY - 2,
      'bot-mira',
      [
        { kind: 'text', text: 'I asked around.' },
        {
          kind: 'steps',
          steps: [
            { label: 'Web search', count: 3 },
            { label: 'Read file', count: 1 },
          ],
        },
        { kind: 'text', text: TABLE },
      ],
    ],
    [DAY, 'user', 'And a picture for the invitation, please'],
    [
      DAY - 4,
      'bot-mira',
      [
        { kind: 'text', text: 'How about this one?' },
        { kind: 'image', artifactId: id, mimeType, name },
      ],
    ],
    [2 * HOUR, 'user', 'Lovely! Is the room booked?'],
    [2 * HOUR - 1, 'bot-mira', 'Yes: **Thursday at six**, for forty people.'],
  ]);
  // Has to follow the conversation above: the last message is then the confirmation of the room,
  // which the reaction answers.
  const lastOfMira = world.threads.get('bot-mira')!.messages().at(-1)!;
  react(world, 'bot-mira', lastOfMira, '👍');

  addConversation(world, 'bot-otto', [
    [5 * HOUR, 'user', 'Are all invoices of September paid?'],
    [50, 'bot-otto', 'All but two. *Lindholm & Daughters* promised to pay on Friday.'],
  ]);
  addConversation(world, 'bot-juno', [
    [26 * HOUR, 'user', 'When do I have to leave for the airport?'],
    [26 * HOUR - 1, 'bot-juno', 'At 5:40. The taxi is ordered.'],
  ]);
  addConversation(world, 'bot-nils', [
    [4 * DAY + 5, 'bot-nils', 'The cheapest paper is here: https://paper.example/offers'],
    [4 * DAY, 'bot-nils', 'The printer paper arrives on Monday.'],
  ]);
  addConversation(world, 'bot-pixel', [
    [9 * HOUR, 'user', 'Make the logo a little calmer'],
    [8 * HOUR, 'bot-pixel', 'Done: two colours instead of four, and more room around it.'],
  ]);
  addConversation(world, 'bot-wren', [
    [12, 'bot-wren', 'Your post from this morning has **214 likes**. Shall I answer the comments?'],
  ]);
  addConversation(world, 'bot-sol', [
    ...botsTalking(),
    [7 * HOUR, 'user', 'Order flour for next week'],
    [7 * HOUR - 2, 'bot-sol', 'Ordered: 50 kg, delivered on Wednesday before seven.'],
  ]);
  addConversation(world, 'bot-tess', [
    [2 * DAY, 'bot-tess', 'Three guests wrote. I drafted the answers.'],
  ]);
  // These lines are 41 days old because the bot was archived 40 days ago.
  addConversation(world, 'bot-fern', [
    [41 * DAY, 'user', 'How many people read the last letter?'],
    [41 * DAY - 2, 'bot-fern', '1,204 of 1,890. The recipe at the end was liked best.'],
  ]);
  addConversation(world, 'group-launch', [
    [HOUR, 'user', '@everyone what is still open for the launch?'],
    [HOUR - 1, 'bot-mira', 'The guest list: eleven people have not answered.'],
    [HOUR - 2, 'bot-otto', 'The deposit for the room, due tomorrow.'],
  ]);
  addConversation(world, 'group-menu', [
    [3 * DAY, 'user', 'Pumpkin soup or onion tart?'],
    [3 * DAY - 3, 'bot-sol', 'Pumpkin soup: the farm has plenty.'],
  ]);
  // Runs after the conversations, since addConversation ends by marking its chat as read.
  for (const chatId of ['bot-otto', 'bot-wren', 'group-launch'])
    world.threads.get(chatId)?.markUnread(undefined);
}

function react(world: World, chatId: string, message: ThreadMessage, emoji: string) {
  const thread = world.threads.get(chatId)!;
  const blocks: MessageBlock[] = [{ kind: 'text', text: emoji }];
  // The reaction is a user message that holds just the emoji and points to its target. It takes
  // over the target's time instead of the current one.
  const { id: replyToMessageId, createdAt } = message;
  thread.post({ role: 'user', blocks, replyToMessageId, createdAt });
}

/** The data of the demo account: two organizations, three spaces and several chats. */
export function createSampleWorld(userId: string): World {
  const world = createWorld(userId);
  world.organizations.push(
    { id: 'organization-ada', name: 'Ada & friends' },
    { id: 'organization-cafe', name: 'Harbour Café' },
  );
  // Two spaces share these values. For the studio, the later isDefault: false overrides the spread
  // one, so Home stays the only default of this organization.
  const home = { organizationId: 'organization-ada', isDefault: true };
  world.addSpace({ id: HOME, name: 'Home', ...home });
  world.addSpace({ id: STUDIO, name: 'Studio', ...home, isDefault: false });
  const cafe = { organizationId: 'organization-cafe', isDefault: true };
  world.addSpace({ id: CAFE, name: 'Harbour Café', ...cafe });
  // Needs the spaces, because it looks up HOME for its sections. The next two calls need the bots'
  // threads: fillRoutines posts a month of messages to bot-wren, and talk then adds the newest
  // one, 12 minutes old.
  addBots(world);
  fillRoutines(world);
  talk(world);
  fillFiles(world);
  fillPages(world);
  fillOwnSettings(world.settings);
  fillMessaging(world.messaging, HOME);
  fillModels(world.models);
  world.voices.connect({ provider: 'choir', apiKey: 'sample-key' });
  fillPlugins(world.plugins);
  fillBotContext(world);
  Object.assign(world.preferences, {
    isOperator: true,
    modelsManaged: false,
    botAvatarSet: 'wemblet',
    personalComputerAvailable: true,
    paymentWalletProvider: WALLET_PROVIDER,
  });
  world.trustedSites.add('harbour.example');

  world.tickets.push(
    aTicket({ number: 4, title: 'Order new chairs', status: 'doing' }),
    aTicket({ number: 3, title: 'Print the invitations', assigneeBotId: 'bot-mira' }),
    aTicket({ number: 2, title: 'Pay the deposit', status: 'blocked', priority: 'high' }),
    aTicket({ number: 1, title: 'Book the room', status: 'done', completedAt: ago(DAY) }),
  );
  return world;
}

/** The data of a new account: one empty space and a pending sign-up survey. */
export function createNewWorld(userId: string): World {
  const world = createWorld(userId);
  world.preferences.needsSignupSurvey = true;
  // Ids derive from the user id, so two accounts do not share them: user u1 gets organization-u1
  // and space-u1.
  const organizationId = `organization-${userId}`;
  world.organizations.push({ id: organizationId, name: 'My organization' });
  world.addSpace({ id: `space-${userId}`, name: 'Personal', organizationId, isDefault: true });
  return world;
}
