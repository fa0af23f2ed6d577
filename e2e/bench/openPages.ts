import { type LocalServer, startLocalServer } from '@wemblix/local-server';
import { launchBrowser } from '../src/browser';
import { median, openSlowPage } from '../src/measuring';
import { openInbox } from '../src/story';
import { openingTime } from './openThread';

const ROUNDS = 15;
const COUNT = 20;
const TEXT = 'That was all.';

/** Ends a chat with pages and pictures, if any, and with two texts: the inbox shows the last one. */
function fill({ fillThread, receive, world }: LocalServer, chatId: string, count: number) {
  fillThread(chatId, 2 * COUNT);
  const picture = world.threads
    .get('bot-mira')!
    .messages()
    .find(({ blocks }) => blocks.some(({ kind }) => kind === 'image'))!;
  for (let index = 0; index < count; index += 1) {
    const page = world.pages.write({ title: `Page ${index}`, botId: chatId });
    receive(chatId, { role: 'bot', blocks: [page] });
    receive(chatId, { role: 'bot', blocks: picture.blocks });
  }
  for (const text of [TEXT, 'Bye!'])
    receive(chatId, { role: 'bot', blocks: [{ kind: 'text', text }] });
}

export default async function measure() {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  fill(server, 'bot-otto', COUNT);
  fill(server, 'bot-juno', 0);
  const browser = await launchBrowser();
  const page = await openSlowPage(browser, server.address);
  await openInbox(page);
  const ratios: number[] = [];
  for (let round = 0; round <= ROUNDS; round += 1) {
    const plain = await openingTime(page, 'Juno', TEXT);
    ratios.push((await openingTime(page, 'Otto', TEXT)) / plain);
  }
  await browser.close();
  await server.stop();
  const name = `from the tap to the text of a thread with ${COUNT} pages and ${COUNT} pictures, against one without`;
  // The first round loads what later ones find on the device.
  return [{ name, ratio: median(ratios.slice(1)), goal: 1.3 }];
}
