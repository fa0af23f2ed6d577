/*
 * Checks how the app copes when something that it relies on is missing or refused: parameters of a
 * link, a deleted chat or space, a reply that is hard to render, or a request that fails. The
 * tests change the server's world directly, in place of another user, or make its replies fail,
 * and then wait for what the app shows. Typed text and sent messages must survive this.
 */
import { composer, say } from './chatting';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

const INVOICES = 'Are all invoices of September paid?';

test(
  'a link with repeated parameters opens its chat, and an unknown link leads back to the inbox',
  story(async ({ page, server }) => {
    await openInbox(page);
    // Both parameters occur twice. The question about invoices belongs to Otto's chat, so the
    // first `botId` has to win over `bot-mira`.
    await page.goto(`${server.address}/thread?botId=bot-otto&name=Otto&name=Eve&botId=bot-mira`);
    await page.getByText(INVOICES).waitFor();
    await page.goto(`${server.address}/no/such/screen?botId=bot-otto`);
    await page.getByText("This page isn't available").waitFor();
    await button(page, 'Return to inbox').click();
    await chat(page, 'Otto').waitFor();
  }),
);

test(
  'links without required parameters, and chats of a deleted space, lead to a single inbox',
  story(async ({ page, server }) => {
    await openInbox(page);
    // Role locators normally skip hidden elements. With them included, a second inbox that was
    // left beneath the visible screen would be counted too.
    const inboxes = page.getByRole('button', { name: 'Search', includeHidden: true });
    for (const link of ['thread', 'sign-in', 'gallery', 'thread?botId=gone&spaceId=gone']) {
      await page.goto(`${server.address}/${link}`);
      // Only the link with unknown ids stops at a screen with this button; the links without
      // parameters must reach the inbox by themselves.
      if (link.endsWith('gone')) await button(page, 'Return to inbox').click();
      await chat(page, 'Otto').waitFor();
      expect(await inboxes.count()).toBe(1);
    }
  }),
);

test(
  "a malicious reply doesn't break its chat",
  story(async ({ page, server }) => {
    const numbers = JSON.stringify(Array.from({ length: 20_000 }, (_, index) => index));
    // The texts strain the rendering in different ways: 2200 opening and as many closing emphasis
    // marks, a code block with over 100,000 characters on one line, quotes nested 2000 deep, and
    // 30,000 paragraphs. The short last one shows that the chat got past them all.
    for (const text of [
      `${'*a '.repeat(2200)}${'a* '.repeat(2200)}`,
      `\`\`\`json\n${numbers}\n\`\`\``,
      `${'> '.repeat(2000)}deep`,
      'a\n\n'.repeat(30_000),
      'That was all.',
    ])
      server.receive('bot-otto', { role: 'bot', blocks: [{ kind: 'text', text }] });
    await openInbox(page);
    await chat(page, 'Otto').click();
    await page.getByText('That was all.').last().waitFor();
    await say(page, 'Thank you');
    await page.getByText('Thank you').waitFor();
  }),
);

test(
  'when another user deletes the selected space, the first one is selected',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Pixel').click();
    await page.getByRole('textbox', { name: 'Message Pixel' }).waitFor();
    server.world.removeSpace('space-studio');
    // Loads the app anew, so that it starts with a selected space that no longer exists.
    await page.goto(server.address);
    await chat(page, 'Pixel').waitFor({ state: 'hidden' });
    await chat(page, 'Otto').click();
    await page.getByText(INVOICES).waitFor();
  }),
);

test(
  'an open chat closes when another user deletes it or its space, and offers the typed text',
  story(async ({ page, server: { world, dropStreams } }) => {
    await openInbox(page);
    // The same id can stand for a chat in several collections, as a bot's messages are stored
    // under the id of the bot. It is removed from all three, so that nothing of the chat remains.
    const forget = (id: string) => {
      for (const records of [world.groups, world.bots, world.threads]) records.delete(id);
    };
    for (const [name, remove] of [
      ['Launch', () => forget('group-launch')],
      ['Otto', () => forget('bot-otto')],
      ['Pixel', () => world.removeSpace('space-studio')],
    ] as const) {
      await chat(page, name).click();
      // The text has to be typed before the chat is removed, since the alert must offer exactly
      // this text.
      await composer(page, name).fill('Half a thought');
      remove();
      dropStreams();
      await page.getByRole('alertdialog').getByText('Half a thought').waitFor();
      await button(page, 'Copy').click();
      // Juno isn't among the removed chats, so its row tells that the inbox is back. Only then
      // does counting the removed one make sense, because `count` doesn't wait.
      await chat(page, 'Juno').waitFor();
      expect(await chat(page, name).count()).toBe(0);
    }
  }),
);

test(
  'the settings of a space close when another user deletes it',
  story(async ({ page, server }) => {
    await openInbox(page);
    await button(page, 'Space actions for Studio').click();
    await page.getByRole('menuitem', { name: 'Settings' }).click();
    const approvals = page.getByRole('switch', { name: 'Customize Approvals' });
    // The screen must be loaded before the space is deleted, so that the click below concerns a
    // space that exists only on this screen.
    await approvals.waitFor();
    server.world.removeSpace('space-studio');
    await approvals.click();
    await page.getByText("This page isn't available").waitFor();
    await button(page, 'OK').click();
    await chat(page, 'Otto').waitFor();
    expect(await chat(page, 'Pixel').count()).toBe(0);
  }),
);

test(
  'a gateway that requires its own login neither ends the session nor loses messages',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    await page.getByText(INVOICES).waitFor();
    // The status 401 usually means that a session has expired, but here the body is a web page
    // instead of the app's JSON.
    const login = {
      status: 401,
      body: '<h1>Log in</h1>',
      headers: { 'content-type': 'text/html' },
    };
    const letThrough = server.failAll(login);
    await say(page, 'All but one');
    // Reloading while requests still fail shows two things: the user remains signed in, and the
    // message was kept in the browser, not just in memory.
    await page.goto(server.address);
    await chat(page, 'Otto').click();
    await page.getByText('All but one').waitFor();
    letThrough();
    // Looks at the server's own thread, since the chat also shows messages that haven't been sent.
    // Nothing is clicked after the failure ends, so the app has to send the message by itself.
    const arrived = () => JSON.stringify(server.world.threads.get('bot-otto')!.messages());
    while (!arrived().includes('All but one')) await page.waitForTimeout(100);
  }),
);

test(
  'an error that is scrolled out of view is repeated in an alert',
  story(async ({ page, server }) => {
    await openInbox(page);
    await page.goto(`${server.address}/voice`);
    const alert = page.getByRole('alertdialog', { name: 'No luck' });
    const fail = async () => {
      const body = JSON.stringify({ json: { message: 'No luck' } });
      server.failNext('voice/setVoice', { status: 400, body });
      await button(page, /^Tenor/).click();
      await page.getByRole('alert').getByText('No luck').waitFor();
    };
    await fail();
    // An alert that must not appear can't be awaited, so it gets some time to show up before the
    // count.
    await page.waitForTimeout(1500);
    expect(await alert.count()).toBe(0);

    // The low window moves the error out of view. Waiting for its text in `fail` still works,
    // since Playwright also regards elements outside the viewport as visible.
    await page.setViewportSize({ width: 412, height: 400 });
    await fail();
    await alert.waitFor();
  }),
);
