import type { LocalServer } from '@wemblix/local-server';
import { launchBrowser } from '../src/browser';
import { medianRatio, openSlowInbox } from '../src/measuring';
import { openingTime } from './openThread';

const ROUNDS = 15;
const COUNT = 20;
const TEXT = 'That was all.';

export type Blocks = Exclude<Parameters<LocalServer['receive']>[1], string>['blocks'];

/** Adds messages to a chat, followed by `TEXT` and another text, since the inbox shows the last one. */
function fill({ fillThread, receive }: LocalServer, chatId: string, messages: Blocks[]) {
  fillThread(chatId, 2 * COUNT);
  const texts = [TEXT, 'Bye!'].map((text): Blocks => [{ kind: 'text', text }]);
  for (const blocks of [...messages, ...texts]) receive(chatId, { role: 'bot', blocks });
}

/** Compares the time to open a cached thread that ends with these messages with that of a plain one. */
export async function openingRatio(messagesOf: (server: LocalServer) => Blocks[]) {
  const browser = await launchBrowser();
  const { page, close } = await openSlowInbox(browser, (server) => {
    fill(server, 'bot-otto', messagesOf(server));
    fill(server, 'bot-juno', []);
  });
  const openOtto = () => openingTime(page, 'Otto', TEXT);
  const openJuno = () => openingTime(page, 'Juno', TEXT);
  // Later runs use the cache.
  await openJuno();
  await openOtto();
  const ratio = await medianRatio(ROUNDS, openOtto, openJuno);
  await close();
  await browser.close();
  return ratio;
}

export default async function measure() {
  const ratio = await openingRatio(({ world }) => {
    const { blocks } = world.threads
      .get('bot-mira')!
      .messages()
      .find((message) => message.blocks.some(({ kind }) => kind === 'image'))!;
    return Array.from({ length: COUNT }, (_, index) => [
      [world.pages.write({ title: `Page ${index}`, botId: 'bot-otto' })],
      blocks,
    ]).flat();
  });
  const name = `time from the tap to the text of a thread with ${COUNT} pages and ${COUNT} images vs. one without`;
  return [{ name, ratio, goal: 1.3 }];
}
