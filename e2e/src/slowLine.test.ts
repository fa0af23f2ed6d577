/*
 * Runs the app in a real browser under bad network conditions and compares what the screen shows
 * with what the server has stored. The network is throttled in the page, while lost, failing or
 * held responses are arranged on the test's own server just before the action they should hit. The
 * first test keeps one upload pending in one chat while two other chats go on, then releases it
 * and checks order and duplicates. The other two cover opening a long chat and retrying a font
 * download.
 */
import type { Page } from 'playwright-core';
import { approve, attachFile, composer, said, say } from './chatting';
import { button, chat, createStories, openInbox } from './story';

/**
 * This call sets the Jest timeout to 120 seconds itself, so the longer one below has to come after
 * it.
 */
const story = createStories();
// Uploading a large file takes long.
jest.setTimeout(300_000);

/** Throttles the network. */
async function slowDown(page: Page, kbits = 450) {
  const devtools = await page.context().newCDPSession(page);
  // The protocol expects bytes per second: the default of 450 kbit/s gives 56,250, and 100 kbit/s
  // gives 12,500.
  const throughput = (kbits * 1000) / 8;
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 200,
    downloadThroughput: throughput,
    uploadThroughput: throughput,
  });
}

/**
 * The server processes the request, but the response is lost, even for the retries of the browser.
 */
const LOST_RESPONSE = ['cutAfter', 'cutAfter', 'cutAfter'] as const;

async function openChat(page: Page, name: string) {
  await chat(page, name).click();
  await composer(page, name).waitFor();
}

test(
  'a slow connection with lost responses delays only the file, without lost or duplicate messages',
  story(async ({ page, server }) => {
    // Reads the server's own data, so a message that is merely displayed doesn't count. Blocks
    // other than text are dropped, which is why the film later appears only by its caption.
    const ownTexts = (botId: string) =>
      server.world.threads
        .get(botId)!
        .messages()
        .filter(({ role }) => role === 'user')
        .flatMap(({ blocks }) => blocks.flatMap((it) => (it.kind === 'text' ? it.text : [])));
    // The threads may already contain messages of the user. Their counts are taken before the app
    // does anything, so that `news` can cut them off by position.
    const earlier = ['bot-otto', 'bot-mira', 'bot-juno'].map((id) => ownTexts(id).length);
    const news = () =>
      ['bot-otto', 'bot-mira', 'bot-juno'].map((id, at) => ownTexts(id).slice(earlier[at]));
    await openInbox(page);
    await slowDown(page);

    // The film arrives after everything else, however long that takes.
    const processUpload = server.hold('artifacts/create');
    // The upload is already held here. Its 4,000,000 bytes would take at least 71 seconds at
    // 56,250 bytes per second anyway.
    await openChat(page, 'Otto');
    const buffer = Buffer.alloc(4_000_000, 7);
    await attachFile(page, { name: 'film.mp4', mimeType: 'video/mp4', buffer });
    await say(page, 'The film', 'Otto');
    await said(page, 'Sending…').waitFor();
    await say(page, 'How do you like it?', 'Otto');
    await page.goBack();

    await openChat(page, 'Mira');
    const toMira = ['One', 'Two', 'Three', 'Four'];
    for (const text of toMira) {
      // Only the second message of the series is hit, so "Three" and "Four" are written while
      // "Two" may still be retried. They must not overtake it.
      if (text === 'Two') server.failNext('threads/send', ...LOST_RESPONSE);
      await say(page, text, 'Mira');
    }
    await said(page, 'About “Four”').waitFor({ timeout: 60_000 });
    // The app retries reactions only once, and not every connection is retried by the browser.
    server.failNext('threads/react', 'cutAfter');
    await said(page, 'About “Four”').click({ delay: 800 });
    await button(page, '👍').click();
    await said(page, '👍').waitFor();
    const goOn = server.holdBots('writing');
    await say(page, 'long', 'Mira');
    server.failNext('threads/stop', ...LOST_RESPONSE);
    await button(page, 'Stop').waitFor();
    // Taps right after a button has appeared are ignored, since they may be meant for another one.
    await page.waitForTimeout(1000);
    await button(page, 'Stop').click();
    await button(page, 'Stop').waitFor({ state: 'hidden' });
    // The bot may go on only after the stop has got through despite its lost responses. Otherwise,
    // the reply could end by itself and hide the button.
    goOn();
    await page.goBack();

    await openChat(page, 'Juno');
    const toJuno = ['Five', 'Six', 'Seven', 'Eight', 'approve'];
    for (const text of toJuno) {
      if (text === 'Six') server.failNext('threads/send', ...LOST_RESPONSE);
      await say(page, text, 'Juno');
    }
    await button(page, 'Deny').waitFor({ timeout: 60_000 });
    server.failNext('threads/answer', ...LOST_RESPONSE);
    await approve(page, 'Deny');
    await said(page, 'Denied').waitFor();
    // Compares content and order at once. Otto's list is still empty, since the text written after
    // the film has to wait for it.
    expect(news()).toEqual([[], [...toMira, '👍', 'long'], toJuno]);
    await page.goBack();

    await openChat(page, 'Otto');
    await said(page, 'Sending…').waitFor();
    processUpload();
    await said(page, 'About “How do you like it?”').waitFor({ timeout: 150_000 });
    expect(
      await page.getByText('The film', { exact: true }).filter({ visible: true }).count(),
    ).toBe(1);
    expect(news()[0]).toEqual(['The film', 'How do you like it?']);
    // A second request would mean that the large file was uploaded again.
    expect(server.requests.filter(({ path }) => path === 'artifacts/create')).toHaveLength(1);
    expect(await page.getByRole('alertdialog').count()).toBe(0);
  }),
);

test(
  'a long chat opens on a very slow connection',
  story(async ({ page, server }) => {
    // Each message has 17 × 100 + 9 = 1,709 characters, so the 50 of them make about 85 KB.
    const text = `${'So much to tell. '.repeat(100)} The end.`;
    for (let count = 0; count < 50; count += 1)
      server.world.threads.get('bot-juno')!.post({ role: 'bot', blocks: [{ kind: 'text', text }] });
    await openInbox(page);
    // Visiting another chat at full speed first keeps whatever the chat screen loads on first use
    // out of the slow part.
    await openChat(page, 'Otto');
    await page.goBack();
    await slowDown(page, 100);
    await chat(page, 'Juno').click();
    await said(page, /The end\.$/).waitFor({ timeout: 60_000 });
  }),
);

test(
  'a failed download of the icon font is retried',
  story(async ({ page }) => {
    // The route has to be in place before the reload. The first request is aborted and later ones
    // pass, so a count of two means exactly one retry.
    let requests = 0;
    await page.route('**/*.ttf', (route) => {
      requests += 1;
      return requests === 1 ? route.abort() : route.continue();
    });
    await page.reload();
    await page.waitForFunction("[...document.fonts].some(({ status }) => status === 'loaded')");
    expect(requests).toBe(2);
  }),
);
