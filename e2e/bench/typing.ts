import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { openBarePage, openSlowInbox, PHONE_SLOWDOWN, slowKeyRatio } from '../src/measuring';
import { button, chat } from '../src/story';

const MESSAGES = 500;
const EVENTS_PER_SECOND = 100;

/** How long slow letters take in a long thread, against a bare field; with replies that stream into it. */
async function typingRatio(browser: Browser, slowdown: number, isStreaming: boolean) {
  const { page, close } = await openSlowInbox(
    browser,
    (server) => server.fillThread('bot-otto', MESSAGES),
    {
      pace: 1000 / EVENTS_PER_SECOND,
      slowdown,
      choices: { 'wemblet.responseStreaming': 'on' },
    },
  );
  const bare = await openBarePage(browser, '<textarea autofocus></textarea>', slowdown);
  await chat(page, 'Otto').click();
  const field = page.getByRole('textbox', { name: 'Message Otto' });
  await field.fill('a');
  const beginReply = async () => {
    await button(page, 'Stop').waitFor({ state: 'hidden' });
    await field.fill('long');
    await button(page, 'Send').click();
    await button(page, 'Stop').waitFor();
    await page.getByText('1. Where we stand').last().waitFor();
    await field.focus();
  };
  await field.focus();
  const ratio = await slowKeyRatio(page, bare, isStreaming ? beginReply : undefined);
  await bare.context().close();
  await close();
  return ratio;
}

export default async function measure() {
  const browser = await launchBrowser();
  const results = [];
  for (const isStreaming of [false, true])
    for (const slowdown of [1, PHONE_SLOWDOWN]) {
      const name = `from a key press to its paint${isStreaming ? ' while a reply streams in' : ''}, the 95th of 100, against a bare field`;
      results.push({
        name: slowdown === 1 ? name : `${name}, processor slowed ${slowdown} times`,
        ratio: await typingRatio(browser, slowdown, isStreaming),
        goal: slowdown === 1 ? 2 : 3,
      });
    }
  await browser.close();
  return results;
}
