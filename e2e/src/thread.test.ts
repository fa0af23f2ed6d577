/*
 * Tests a single chat in the browser: its scroll position, the composer, replies and quotes,
 * attachments, and messages that fail to arrive. Scroll tests measure where a message is on the
 * screen, let something happen that could move it, and measure again. Messages written by
 * `fillThread` start with their number, so a test can tell from the text which part of the thread
 * is loaded. To create races, tests hold back answers or the bot and release them through the
 * function they got in return.
 */
import type { Locator, Page } from 'playwright-core';
import { PHONE } from './browser';
import { attachFile, composer, said, say } from './chatting';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

async function openOtto(page: Page) {
  await openInbox(page);
  await chat(page, 'Otto').click();
  await composer(page).waitFor();
}
/**
 * Gives the distance of the message's upper edge from the top of the window, not its size. It is
 * negative for a message that has been scrolled out at the top. An invisible message has no box,
 * so this throws.
 */
const heightOf = async (message: Locator) => (await message.boundingBox())!.y;

/** Waits until a message is visible. A click would scroll to it. */
async function inView(message: Locator) {
  // Polls without a pause or a limit, so a message that never comes into view ends in the timeout
  // of the test.
  const { height } = message.page().viewportSize()!;
  let top: number;
  do top = await heightOf(message);
  while (top < 0 || top > height);
}

async function scrollUp(page: Page, pixels: number) {
  // The wheel acts on what is under the pointer, so the pointer has to be over the messages first.
  // A negative number of pixels scrolls down.
  await page.mouse.move(200, 400);
  await page.mouse.wheel(0, -pixels);
}

test(
  'a message can be answered by keyboard',
  story(async ({ page }) => {
    await openOtto(page);
    await composer(page).focus();
    const speaker = () => page.evaluate(() => document.activeElement?.ariaLabel);
    // The number of stops between the composer and the message isn't fixed, so it tries up to six.
    // If none of them is labelled "Otto", Enter goes elsewhere and the menu item below isn't
    // found.
    for (let step = 0; step < 6 && (await speaker()) !== 'Otto'; step += 1)
      await page.keyboard.press('Shift+Tab');
    await page.keyboard.press('Enter');
    await page.getByRole('menuitem', { name: 'Reply' }).press('Enter');
    await button(page, 'Cancel reply').waitFor();
  }),
);

test(
  "a streaming reply doesn't scroll while the user reads earlier messages",
  story(
    async ({ page, server }) => {
      await openOtto(page);
      // These two replies fill the chat, so that there are earlier messages to scroll to.
      await say(page, 'code');
      await button(page, 'Copy code').waitFor();
      await say(page, 'table');
      await said(page, 'Corner Store is the cheapest').waitFor();

      // Stops the reply midway. The scroll position can then be set up without racing against the
      // text that is still to come.
      const goOn = server.holdBots('writing');
      await say(page, 'long');
      await said(page, '3. What it costs').waitFor();
      const title = said(page, 'A plan for the autumn');
      // Its place depends on the font.
      do await scrollUp(page, 200);
      while ((await heightOf(title)) < 100);
      // A trial click does nothing but wait until the button could be clicked, which includes that
      // it no longer moves. Measuring earlier could catch the page while it is still scrolling.
      await button(page, 'Jump to latest').click({ trial: true });
      const height = await heightOf(title);
      goOn();
      await button(page, 'Stop').waitFor({ state: 'hidden' });
      server.receive('bot-otto', { role: 'bot', blocks: [{ kind: 'text', text: 'Any wishes?' }] });
      await button(page, 'Jump to latest, new messages').waitFor();
      // With 0 digits, `toBeCloseTo` accepts a difference of less than half a pixel.
      expect(await heightOf(title)).toBeCloseTo(height, 0);
      // In landscape, the inbox is beside the chat.
      await page.setViewportSize({ width: 915, height: 412 });
      await chat(page, 'Juno').waitFor();
      // Nobody rotates a phone twice within a few frames, in which browsers lose the scroll position.
      await page.waitForTimeout(200);
      await page.setViewportSize(PHONE.viewport);
      await page.waitForTimeout(200);
      // After both rotations, the message that was being read has to be on the screen, though not
      // at the same pixel.
      await inView(title);

      await button(page, 'Jump to latest, new messages').click();
      await inView(said(page, 'Any wishes?'));
      await button(page, 'Jump to latest').waitFor({ state: 'hidden' });
    },
    { 'wemblet.responseStreaming': 'on' },
  ),
);

test(
  "the composer's buttons are beside a single line, and below several ones",
  story(async ({ page }) => {
    await openOtto(page);
    const field = composer(page);
    // Tells whether the field and the "Send" button overlap vertically. If the field ends at 740
    // and the button starts at 700, they are beside each other; if the button starts at 745, it is
    // below. The trial click lets the layout settle before both are measured.
    const isBeside = async (text: string) => {
      await field.fill(text);
      await button(page, 'Send').click({ trial: true });
      const [words, send] = [await field.boundingBox(), await button(page, 'Send').boundingBox()];
      return words!.y + words!.height > send!.y;
    };
    expect(await isBeside('When is it?')).toBe(true);
    // Below the buttons, the text fits on one line again. Its length depends on the font.
    let text = 'When does it leave';
    while (await isBeside(text)) text += ' again';
    // Fills in the same text once more. The layout must not flip back just because the text would
    // fit on one line in the wider field.
    expect(await isBeside(text)).toBe(false);
    expect(await isBeside('When?\nHow?')).toBe(false);
    // Once the text is short again, the buttons have to return to its side.
    expect(await isBeside('When?')).toBe(true);
  }),
);

test(
  'loads earlier messages without scrolling, and jumps to an old message and back',
  story(async ({ page, server }) => {
    // The thread gets 300 numbered messages and the reply below, 301 in all. The latest 50 are 252
    // to 300 and that reply, so 252 is the oldest one loaded at first.
    server.fillThread('bot-otto', 300);
    server.receive('bot-otto', {
      role: 'bot',
      blocks: [{ kind: 'text', text: 'That was long ago.' }],
      replyToMessageId: server.world.threads.get('bot-otto')!.messages()[120]!.id,
      replyPreview: { role: 'user', text: 'What about the chairs?' },
    });
    await openOtto(page);
    await said(page, 'That was long ago.').waitFor();

    const loadEarlier = button(page, 'Load earlier messages');
    while (!(await loadEarlier.isVisible())) await scrollUp(page, 2000);
    // Waits until scrolling has ended, without loading anything yet, so that the height is
    // measured at rest.
    await loadEarlier.click({ trial: true });
    const oldest = said(page, /^252: /);
    const height = await heightOf(oldest);
    await loadEarlier.click();
    await said(page, /^251: /).waitFor();
    expect(Math.abs((await heightOf(oldest)) - height)).toBeLessThan(1);

    await button(page, 'Jump to latest').click();
    await button(page, /What about the chairs\?$/).click();
    // The reply refers to index 120, which is the message with number 121, since the numbers start
    // at 1.
    await inView(said(page, /^121: /));
    while (!(await loadEarlier.isVisible())) await scrollUp(page, 2000);
    await loadEarlier.click({ trial: true });
    // After the jump, the loaded part starts 25 messages before the target: 121 − 25 = 96.
    const first = said(page, /^96: /);
    const place = await heightOf(first);
    await loadEarlier.click();
    await said(page, /^95: /).waitFor();
    expect(Math.abs((await heightOf(first)) - place)).toBeLessThan(50);
    await button(page, 'Jump to latest').click();
    await inView(said(page, 'That was long ago.'));
  }),
);

test(
  'a poor connection neither scrolls the chat nor loses messages',
  story(async ({ page, server }) => {
    server.fillThread('bot-otto', 150);
    await openOtto(page);
    const loadEarlier = button(page, 'Load earlier messages');
    while (!(await loadEarlier.isVisible())) await scrollUp(page, 2000);
    await loadEarlier.click({ trial: true });

    // The page before message 101 is requested but stays on its way until `answer` is called,
    // while the connection drops and new messages arrive.
    const answer = server.holdAnswers('threads/messages');
    await loadEarlier.click();
    await scrollUp(page, -400);
    // Message 110 stands for the one being read. Its place is compared after the reconnection.
    const read = said(page, /^110: /);
    await read.click({ trial: true });
    const height = await heightOf(read);
    server.dropStreams();
    server.receive('bot-otto', 'News');
    await said(page, 'News').waitFor();
    // With "News", there are 151 messages, and the latest 50 would start at 102. Message 101 must
    // neither vanish nor appear twice while the user reads further up.
    expect(await said(page, /^101: /).count()).toBe(1);
    expect(await heightOf(read)).toBeCloseTo(height, 0);

    // The latest page now starts later, while the previous page is still loading.
    await say(page, 'hello');
    // Only now is 101 gone from the loaded part, so the order matters: the held answer must arrive
    // after this.
    await said(page, /^101: /).waitFor({ state: 'detached' });
    answer();
    await said(page, /^100: /).waitFor();
    // The held page ends at 100, while the latest one starts after 101. Simply joining them would
    // leave a gap, so 101 has to be fetched again.
    await said(page, /^101: /).waitFor();
  }),
);

test(
  "a delayed jump doesn't scroll away from a message sent in the meantime",
  story(async ({ page, server }) => {
    server.fillThread('bot-otto', 100);
    server.receive('bot-otto', {
      role: 'bot',
      blocks: [{ kind: 'text', text: 'That was long ago.' }],
      replyToMessageId: server.world.threads.get('bot-otto')!.messages()[20]!.id,
      replyPreview: { role: 'user', text: 'What about the chairs?' },
    });
    await openOtto(page);
    // Holds the messages around the old one, so the jump is still pending while the user writes.
    const answer = server.holdAnswers('threads/messages');
    // Starts listening before the click, since a response that came earlier would be missed.
    const jump = page.waitForResponse(/threads\/messages$/);
    await button(page, /What about the chairs\?$/).click();
    await say(page, 'hello');
    await said(page, 'Hello! Otto here').waitFor();
    answer();
    // Waits for the whole body, then a little longer, so that a wrong scroll would have happened
    // before the check.
    await (await jump).finished();
    await page.waitForTimeout(200);
    await inView(said(page, 'Hello! Otto here'));
  }),
);

test(
  'quotes a message in a reply',
  story(async ({ page }) => {
    await openOtto(page);
    // The long press opens the menu of the message.
    await said(page, 'promised to pay on Friday').click({ delay: 600 });
    await page.getByRole('menuitem', { name: 'Quote' }).click();
    // Only the selected part is quoted, so this selects the whole text. The key is Command on a
    // Mac and Control elsewhere.
    await page.getByRole('textbox', { name: /^All but two/ }).press('ControlOrMeta+A');
    await button(page, 'Quote').click();
    await say(page, 'Both of them?');
    await said(page, 'About “Both of them?”').waitFor();
    await button(page, /^Otto: All but two\. Lindholm & Daughters promised/).waitFor();
  }),
);

test(
  'a restart keeps an attached image, which is shown without a download once it is sent',
  story(async ({ page, server }) => {
    await openOtto(page);
    // A screenshot is a handy source of a valid PNG file.
    const buffer = await page.screenshot();
    await attachFile(page, { name: 'desk.png', mimeType: 'image/png', buffer });
    await button(page, 'Remove desk.png').waitFor();
    await page.reload();
    await button(page, 'Remove desk.png').waitFor();
    await button(page, 'Send').click();
    await button(page, 'Open image desk.png').locator('img').waitFor();
    // This has to be checked before the next reload, as it is about showing the image from what
    // the app already has.
    expect(server.requests.some(({ path }) => path === 'artifacts/get')).toBe(false);
    await page.reload();
    await button(page, 'Open image desk.png').waitFor();
    expect(await button(page, 'Remove desk.png').count()).toBe(0);
  }),
);

test(
  'a message sent offline arrives once, even after a restart of the app',
  story(async ({ page, server }) => {
    const text = 'Remember the deposit';
    await openOtto(page);
    const recover = server.failAll('cutBefore');
    server.dropStreams();
    await say(page, text);
    await said(page, 'Not sent. Tap to retry').waitFor();
    await page.reload();
    await said(page, 'Not sent. Tap to retry').waitFor();

    // The message arrives, but the response is lost.
    server.failNext('threads/send', 'cutAfter');
    recover();
    await said(page, `About “${text}”`).waitFor();
    await said(page, 'Not sent. Tap to retry').waitFor({ state: 'hidden' });
    expect(await page.getByText(text, { exact: true }).filter({ visible: true }).count()).toBe(1);
    const messages = server.world.threads.get('bot-otto')!.messages();
    // One message of the user was there before, so two means that the resent one was stored once.
    expect(messages.filter(({ role }) => role === 'user')).toHaveLength(2);
  }),
);

test(
  'a rejected message can be resent, and a reply to a deleted message is sent',
  story(async ({ page, server }) => {
    await openOtto(page);
    // Unlike a lost connection, this is a definite answer from the server. The app reports it, and
    // the user has to resend the message by hand.
    server.failNext('threads/send', { status: 404 });
    await say(page, 'Which two?');
    await button(page, 'OK').click();
    await button(page, /^Which two\?/).click();
    await button(page, 'Send').click();
    await said(page, 'About “Which two?”').waitFor();
    // The resent message replaces the rejected one instead of appearing beside it.
    expect(
      await page.getByText('Which two?', { exact: true }).filter({ visible: true }).count(),
    ).toBe(1);

    await said(page, 'promised to pay on Friday').click({ delay: 600 });
    await page.getByRole('menuitem', { name: 'Reply' }).click();
    // Empties the thread on the server after the reply was begun, so the message it refers to no
    // longer exists when it is sent.
    server.world.threads.get('bot-otto')!.clear();
    await said(page, 'About “Which two?”').waitFor({ state: 'hidden' });
    await say(page, 'Are you sure?');
    await said(page, 'About “Are you sure?”').waitFor();
  }),
);

test(
  'a failed run shows the reason',
  story(async ({ page }) => {
    await openOtto(page);
    await say(page, 'fail');
    await said(page, /^Model provider is overloaded/).waitFor();
    await button(page, 'Details').click();
    await button(page, 'Technical details').click();
    await said(page, 'The model provider is overloaded. Try again later.').waitFor();
  }),
);
