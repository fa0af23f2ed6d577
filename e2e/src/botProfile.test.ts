/*
 * Covers what happens to a bot and its chat from the profile: clearing, deleting, archiving and
 * restoring. Several steps hold back or cut off responses of the server, to check that the screens
 * are right without its help. The tests wait for a chat that stays before they check that another
 * is gone, since an unfinished screen would show neither.
 */
import type { Page } from 'playwright-core';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

const choose = async (page: Page, action: string) => {
  await button(page, 'Bot actions').click();
  await page.getByRole('menuitem', { name: action }).click();
};

test(
  'clearing a conversation removes it from all screens and from storage; then its bot is deleted',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    const invoices = page.getByText('Are all invoices of September paid?');
    await invoices.waitFor();
    await button(page, 'Profile').click();
    // Keeps the open conversation from receiving the change from the server.
    const answers = [server.hold('threads/subscribe'), server.hold('threads/get')];
    server.dropStreams();
    await choose(page, 'Clear conversation');
    await button(page, 'Clear').click();
    await page.getByRole('dialog').waitFor({ state: 'hidden' });
    await page.goBack();
    await invoices.waitFor({ state: 'hidden' });
    // Released only after the message has disappeared, so these answers can't be what removed it.
    for (const answer of answers) answer();

    await button(page, 'Profile').click();
    await button(page, 'Bot actions').click();
    // The second click must not select an option of the dialog that opens.
    await page.getByRole('menuitem', { name: 'Delete…' }).dblclick();
    // While the list of spaces is held back, the deleted bot must vanish from the chats without
    // being refetched.
    const answer = server.hold('spaces/list');
    await button(page, 'Keep memories').click();
    await chat(page, 'Juno').waitFor();
    await chat(page, 'Otto').waitFor({ state: 'hidden' });
    answer();
  }),
);

test(
  'a bot is archived despite a lost response',
  story(async ({ page, server }) => {
    await openInbox(page);
    await page.goto(`${server.address}/bot-profile?botId=bot-otto`);
    server.failNext('bots/archive', 'cutAfter');
    await choose(page, 'Archive');
    await chat(page, 'Juno').waitFor();
    await chat(page, 'Otto').waitFor({ state: 'hidden' });
    // The archiving has succeeded despite the lost response, so no dialog may report an error.
    expect(await page.getByRole('dialog').count()).toBe(0);
  }),
);

test(
  'an archived chat of another space is opened and restored',
  story(async ({ page }) => {
    await openInbox(page);
    await button(page, /^Archived/).click();
    await button(page, 'Fern').click();
    await page.getByText('The recipe at the end was liked best.').waitFor();
    await button(page, 'Restore').click();
    // The message field shows that the restored chat can be written to again.
    await page.getByRole('textbox', { name: 'Message Fern' }).waitFor();
    await page.goBack();
    await chat(page, 'Fern').waitFor();
  }),
);
