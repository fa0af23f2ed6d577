/*
 * Holds open work, memory documents, MCP servers and their assignments to bots in plain
 * collections, and fills them with sample data. createBotContext hands out the collections
 * themselves, so other code can read and change them directly, while its methods add complete
 * records from a few values. fillBotContext then uses these methods on a world whose sample bots
 * must already exist.
 */
import { randomUUID } from 'node:crypto';
import { anMcpServer } from '@wemblix/client/testing';
import {
  INSTRUCTION_REASON_MANUAL_EDIT,
  initialBotMemory,
  MEMORY_INDEX_PATH,
  type MemoryDocument,
  type ScratchpadItem,
} from '@wemblix/schema/bots';
import type { BotMcpServer, McpServer } from '@wemblix/schema/integrations';
import { PICTURE_BASE64 } from './sampleTexts';
import type { World } from './world';

const now = () => new Date().toISOString();

/** The memory and open work of bots, and their MCP servers. */
export function createBotContext() {
  const openWork = new Map<string, ScratchpadItem>();
  const memory: MemoryDocument[] = [];
  const servers: McpServer[] = [];
  const assignments: BotMcpServer[] = [];
  return {
    openWork,
    memory,
    servers,
    assignments,
    // The returned item is the very object in the map, so a later change to it is a change to the
    // stored work.
    addOpenWork(botId: string, title: string, notes = ''): ScratchpadItem {
      const item: ScratchpadItem = {
        id: randomUUID(),
        botId,
        title,
        status: 'open',
        notes,
        createdAt: now(),
        updatedAt: now(),
      };
      openWork.set(item.id, item);
      return item;
    },
    remember(botId: string, path: string, content: string): void {
      // Joins bot and path, as in bot-otto-customers/lindholm.md, so the id is unique as long as
      // each path is added once for a bot.
      const id = `${botId}-${path}`;
      memory.push({ id, scope: 'bot', botId, path, content, revision: 1, updatedAt: now() });
    },
    // The values in own are spread last and win over the defaults. Calendar, for example, replaces
    // the null endpoint and sets allBots to true, while Weather keeps both defaults.
    addServer(own: Pick<McpServer, 'id' | 'spaceId' | 'name'> & Partial<McpServer>): void {
      servers.push(
        anMcpServer({
          slug: own.id,
          endpoint: null,
          allBots: false,
          health: { status: 'unknown', message: null, toolCount: null, checkedAt: null },
          createdAt: now(),
          updatedAt: now(),
          ...own,
        }),
      );
    },
    assign(botId: string, serverId: string): BotMcpServer {
      const assignment: BotMcpServer = {
        id: `${botId}-${serverId}`,
        botId,
        serverId,
        allowAllTools: true,
        allowedTools: [],
        createdAt: now(),
        updatedAt: now(),
      };
      assignments.push(assignment);
      return assignment;
    },
  };
}

const OTTO = 'bot-otto';

export function fillBotContext({ botContext, bots, changeInstructions }: World): void {
  // Entries without a second element give undefined for notes, which the default of addOpenWork
  // turns into an empty text.
  for (const [title, notes] of [
    ['Send the reminder to Lindholm & Daughters', 'Due on Friday'],
    ['Sort the receipts of September'],
    ['Ask Ada about the travel costs'],
    ['Prepare the tax return', 'The adviser needs it by the 20th'],
    ['Check the bank statement'],
    ['Order new invoice paper'],
  ] as const)
    botContext.addOpenWork(OTTO, title, notes);
  // The two facts are appended directly to the initial text, as further lines of the same index
  // document.
  botContext.remember(
    OTTO,
    MEMORY_INDEX_PATH,
    `${initialBotMemory('Otto')}- Invoices are paid on Fridays\n- Ada approves everything above $500\n`,
  );
  botContext.remember(OTTO, 'customers/lindholm.md', 'Pays late, but always pays.');
  botContext.remember('bot-juno', MEMORY_INDEX_PATH, initialBotMemory('Juno'));

  // Otto has to be in the map by now, since the servers are placed in his space.
  const { spaceId } = bots.get(OTTO)!;
  const endpoint = 'https://tools.wemblix.example/mcp';
  botContext.addServer({ id: 'calendar', spaceId, name: 'Calendar', endpoint, allBots: true });
  botContext.addServer({ id: 'ledger', spaceId, name: 'Ledger', command: 'ledger-mcp' });
  botContext.addServer({ id: 'weather', spaceId, name: 'Weather' });
  // The three servers cover different cases: Calendar is marked for all bots, Ledger has an
  // assignment to Otto, and Weather has neither.
  botContext.assign(OTTO, 'ledger');

  // The calls run in this order, so the longer text is the later change.
  for (const instructions of [
    'You are Otto. Keep the books.',
    'You are Otto. Keep the books in order, and remind customers politely when an invoice is late.',
  ])
    changeInstructions(OTTO, instructions, INSTRUCTION_REASON_MANUAL_EDIT);
  const wren = bots.get('bot-wren')!;
  // Stores a changed copy under the same id and puts a picture as a data URL where a color is
  // otherwise expected.
  bots.set(wren.id, { ...wren, color: `data:image/png;base64,${PICTURE_BASE64}` });
}
