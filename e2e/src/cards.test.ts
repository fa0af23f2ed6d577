import { approve, say } from './chatting';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

test(
  'connects an app and an MCP server from cards in the chat',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    await say(page, 'connect');
    server.failNext('connections/begin', { status: 500 });
    await button(page, 'Connect Gmail').click();
    await page.getByRole('alert').waitFor();
    const opened = page.context().waitForEvent('page');
    await button(page, 'Connect Gmail').click();
    await button(await opened, 'Allow').click();
    await page.getByText('Thank you, I have what I need.').waitFor();
    await page.getByText('Connected', { exact: true }).waitFor();

    await say(page, 'tools');
    server.failNext('mcp/assignments/approve', { status: 500 });
    await approve(page, 'Approve');
    await page.getByText('Could not approve this server').waitFor();
    await button(page, 'OK').click();
    await approve(page, 'Approve');
    await page.getByText('Connected.').waitFor();
  }),
);

test(
  'an image is confirmed and generated, and a recording plays',
  story(async ({ page }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    await say(page, 'images');
    await button(page, 'No logo').click();
    await button(page, '2').click();
    await button(page, /^High/).click();
    await button(page, /^Creative/).click();
    await approve(page, 'Prepare prompt');
    await button(page, /^Allow the model to redraw/).click();
    await approve(page, 'Generate 2 images · Up to US$0.25');
    // The inbox beneath may contain the same text.
    await page.getByText('Version 2 of 2').last().waitFor();
    await button(page, 'Open image generated-2.png').click();
    await button(page, 'Close image').waitFor();
    await page.keyboard.press('Escape');

    await say(page, 'recording');
    await button(page, 'Play').click();
    await page.getByText('0:01 / 0:04').waitFor();
    await button(page, 'Pause').click();
  }),
);

test(
  'a conversation between bots loads back to its beginning',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Sol').click();
    server.failNext('threads/messages', { status: 500 });
    await button(page, /Tess/).click();
    await page.getByText('Could not load this chat.').waitFor();
    await button(page, 'Try again').click();
    await page.getByText('72 of them wrote so.').waitFor();
    await page.getByText('72 of them wrote so.').hover();
    for (let turn = 0; turn < 60; turn += 1) await page.mouse.wheel(0, -1000);
    await page.getByText('3 of them wrote so.', { exact: false }).first().waitFor();
  }),
);
