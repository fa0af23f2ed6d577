/*
 * Checks that the open chat, its space and the inbox agree, both when the user navigates and when
 * another client changes data. The first test compares the space named in each recorded
 * `threads/send` request with the bot it was meant for. The second makes changes through
 * `elsewhere` and waits for the page to follow without a reload.
 */
import { t } from '@wemblix/i18n';
import { signedInClient } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

/**
 * The accessible name contains the bot's name, such as "Message Mira", so finding this field also
 * proves which chat is open.
 */
const composer = (page: Page, name: string) =>
  page.getByRole('textbox', { name: t('Message {name}', { name }) });
const send = async (page: Page, name: string, text: string) => {
  await composer(page, name).fill(text);
  await button(page, t('Send')).last().click();
  await page.getByText(text, { exact: true }).last().waitFor();
};
/**
 * Navigates without loading the page again, which keeps the chat below in the history. `pushState`
 * fires no `popstate` event itself, so one is dispatched for the app to notice the new address.
 */
const link = (page: Page, path: string) =>
  page.evaluate((to) => {
    history.pushState(null, '', to);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);

test(
  'a chat always selects its own space, however it is opened',
  story(async ({ page, server }) => {
    const problems: string[] = [];
    page.on('response', (response) => {
      if ([400, 401, 403, 409].includes(response.status()))
        problems.push(`${response.status()} ${response.url()}`);
    });
    await openInbox(page);
    await chat(page, 'Mira').click();
    await send(page, 'Mira', 'First from Home');

    // Opens a chat of another space on top. Going back must select the first space again.
    await link(page, '/thread?botId=bot-pixel&spaceId=space-studio&name=Pixel');
    await composer(page, 'Pixel').waitFor();
    await send(page, 'Pixel', 'From the studio');
    await page.goBack();
    await send(page, 'Mira', 'Second from Home');

    // Counts retried requests once.
    const sent = new Map(
      server.requests
        .filter(({ path }) => path === 'threads/send')
        .map(({ headers, body }) => {
          // A retry has the same nonce and replaces its entry, but a `Map` keeps the position of
          // the first one. Three messages thus give three values in sending order, even if one was
          // sent twice.
          const { clientNonce, botId } = JSON.parse(body).json;
          return [clientNonce, `${botId} in ${headers['x-wemblet-space-id']}`];
        }),
    );
    expect([...sent.values()]).toEqual([
      'bot-mira in space-home',
      'bot-pixel in space-studio',
      'bot-mira in space-home',
    ]);
    expect(problems).toEqual([]);
  }),
);

test(
  'in split view, inbox and chat show the same changes from another device',
  story(async ({ page, server }) => {
    // Wide enough for both panes. The steps below click in the inbox while a chat is open.
    await page.setViewportSize({ width: 1000, height: 800 });
    await openInbox(page);
    await chat(page, 'Otto').click();
    await composer(page, 'Otto').waitFor();
    const elsewhere = await signedInClient(server);
    await elsewhere.call('bots/update', { botId: 'bot-otto', name: 'Ottilie' });
    // The composer shows the new name in the chat, and the next line checks it in the inbox.
    await composer(page, 'Ottilie').waitFor();
    await chat(page, 'Ottilie').waitFor();
    await elsewhere.call('bots/pause', { botId: 'bot-otto' });
    await button(page, t('Resume')).click();
    await composer(page, 'Ottilie').waitFor();
    await elsewhere.call('bots/archive', { botId: 'bot-otto' });
    await button(page, t('Restore')).click();
    await composer(page, 'Ottilie').waitFor();

    // A chat closes when another space is selected beside it.
    await chat(page, 'Pixel').click();
    await composer(page, 'Pixel').waitFor();
    await button(page, 'Home').click();
    await page.getByText(t('Pick a chat')).waitFor();

    // It also closes when the chat or its space is deleted.
    await chat(page, 'Juno').click();
    await composer(page, 'Juno').waitFor();
    await elsewhere.call('bots/remove', { botId: 'bot-juno' });
    await page.getByText(t('Pick a chat')).waitFor({ timeout: 25_000 });
    await chat(page, 'Pixel').click();
    await composer(page, 'Pixel').waitFor();
    await elsewhere.call('spaces/remove', { spaceId: 'space-studio' });
    await page.getByText(t('Pick a chat')).waitFor({ timeout: 25_000 });
    // Waits for a remaining chat first, since Pixel would also be hidden in a list that is empty
    // for a moment.
    await chat(page, 'Ottilie').waitFor();
    await chat(page, 'Pixel').waitFor({ state: 'hidden' });
  }),
);
