import type { LocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

const onCallWith = (page: Page, name: string) => button(page, `On a call with ${name}`);
const hasVoice = ({ world }: LocalServer) =>
  world.voices.connect({ provider: 'choir', apiKey: 'a key' });

test(
  'a call goes on while its user walks through the app, and is found in the chat',
  story(async ({ page, server }) => {
    hasVoice(server);
    server.hears('What is on today?');
    await openInbox(page);
    await chat(page, 'Otto').click();
    await button(page, 'Call').click();
    await button(page, 'Transcript').click();
    await page.getByText('What is on today?', { exact: true }).waitFor();
    await page.goBack();
    await chat(page, 'Mira').waitFor();
    await onCallWith(page, 'Otto').click();
    for (const news of ['Two meetings', 'And a party']) {
      await button(page, 'Settings').click();
      await page.getByText('Call sounds').last().waitFor();
      server.receive('bot-otto', { role: 'bot', blocks: [{ kind: 'text', text: news }] });
      await onCallWith(page, 'Otto').click();
      await page.getByText(news).last().waitFor();
    }
    // Each page is there once, and what was heard in the call is not new.
    expect(await page.getByText('Call sounds').count()).toBe(1);
    expect(await page.getByLabel('New messages').count()).toBe(0);
    await button(page, 'Hang up').click();
    await button(page, 'Hang up').waitFor({ state: 'hidden' });
    await page.getByText('Voice chat').first().waitFor();
    expect(server.calls.open.size).toBe(0);
  }),
);

test(
  'without live voice the same call goes by turns, and on to another bot',
  story(async ({ page, server }) => {
    hasVoice(server);
    server.calls.refuse();
    server.hears('Switch me to Mira');
    await openInbox(page);
    await chat(page, 'Otto').click();
    await button(page, 'Call').click();
    await onCallWith(page, 'Otto').waitFor();
    await onCallWith(page, 'Mira').waitFor();
    await button(page, 'Hang up').click();
    await button(page, 'Call').waitFor();
  }),
);

test(
  'a bot rings: one call is declined, the next one answered',
  story(async ({ page, server }) => {
    hasVoice(server);
    await openInbox(page);
    server.ring('bot-otto');
    await button(page, 'Decline').click();
    await button(page, 'Decline').waitFor({ state: 'hidden' });
    server.ring('bot-otto');
    await button(page, 'Answer').click();
    await onCallWith(page, 'Otto').waitFor();
    await button(page, 'Hang up').click();
    await button(page, 'Hang up').waitFor({ state: 'hidden' });
  }),
);
