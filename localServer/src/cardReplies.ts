/*
 * Defines replies that end in cards, each with a short description and a script for the bot. Most
 * scripts come from shows, which needs just a text and finished blocks. The recording has a script
 * of its own, because its card refers to a file that must first be stored in the world.
 */
import type { MessageBlock } from '@wemblix/schema/thread';
import { plansImages } from './imageReplies';
import { recordingBase64 } from './sampleRecording';
import type { Reply } from './scripts';

/**
 * Builds a script that thinks, speaks and then adds the blocks in the given order. Returning
 * undefined means that there is no question, so the run completes right after the reply. The
 * blocks are created once with the table, and every use of the script hands over the same objects.
 */
const shows =
  (text: string, ...blocks: MessageBlock[]): Reply['script'] =>
  async (bot) => {
    await bot.think();
    await bot.say(text);
    for (const block of blocks) bot.add(block);
    return undefined;
  };

/** Replies with cards other than questions, and with paid images. */
export const CARD_REPLIES: Record<string, Reply> = {
  connect: {
    does: 'asks you to connect an app',
    script: shows('To find the invoice I have to read your mail.', {
      kind: 'app_connect',
      connectorId: 'composio',
      provider: 'gmail',
      name: 'Gmail',
      description: 'Read and write e-mails',
      logo: null,
      status: 'pending',
    }),
  },
  tools: {
    does: 'asks to use an MCP server',
    script: shows('There is a server with the timetables of all ferries.', {
      kind: 'mcp_approval',
      name: 'Ferries',
      serverId: 'server-ferries',
      transport: 'streamable_http',
      endpoint: 'https://ferries.example/mcp',
      needsOAuth: false,
      status: 'pending',
    }),
  },
  recording: {
    does: 'sends a recording',
    // The file goes into the space of the bot at work, so the bot must still exist when the script
    // gets here.
    script: async (bot, world) => {
      await bot.say('This could play when the guests arrive:');
      const {
        id: artifactId,
        mimeType,
        name,
        size,
      } = world.artifacts.add({
        botId: bot.botId,
        spaceId: world.bots.get(bot.botId)!.spaceId,
        name: 'Welcome.wav',
        mimeType: 'audio/wav',
        contentBase64: recordingBase64(),
      });
      // Uses the id and size that the store returned, so the card matches the stored file.
      bot.add({ kind: 'file', artifactId, mimeType, name, size });
      return undefined;
    },
  },
  images: { does: 'plans images that cost money', script: plansImages() },
  batch: { does: 'plans several images at once', script: plansImages({ grid: true }) },
  agents: {
    does: 'hands work to a coding agent and to a bot of its own',
    script: shows(
      'Two others are at it.',
      {
        kind: 'cloud_agent',
        agentId: 'agent-menu',
        title: 'Let guests order from the menu page',
        status: 'finished',
        url: 'https://agents.example/menu',
        branch: 'menu-orders',
        prUrl: 'https://code.example/harbour/pull/12',
      },
      { kind: 'child_bot', botId: 'bot-juno', name: 'Juno', status: 'created' },
      { kind: 'child_bot', botId: 'bot-gone', name: 'Pim', status: 'archived' },
    ),
  },
};
