/*
 * Plays through creating, joining, renaming and deleting spaces, groups and organizations, and
 * through finding chats, messages and tickets. The steps act on the visible page by role and
 * label, while the server is told to lose or delay particular answers. Several tests then look for
 * duplicates, since a repeated request must not create a second item. The tests share one browser
 * but no data, as `story` starts a server and a browser context for each.
 */
import type { Page } from 'playwright-core';
import { button, chat, createStories, goBack, openInbox } from './story';

const story = createStories();

/** Presses are ignored for a moment after a change of step. */
const STEP_DELAY_MS = 500;

const field = (page: Page, name: string) => page.getByRole('textbox', { name });

async function startMaking(page: Page, what: string) {
  await button(page, 'Create').click();
  await page.getByRole('menuitem', { name: what }).click();
}

async function openOrganization(page: Page) {
  await button(page, 'Account').click();
  await button(page, /^Organization/).click();
}

test(
  'creates a space from a preset despite a lost connection, and shows it in the inbox',
  story(async ({ page, server }) => {
    await page.setViewportSize({ width: 1000, height: 800 });
    await openInbox(page);
    await startMaking(page, 'New private space');
    // The name is typed with the bare keyboard, which writes to whatever has the focus. So this
    // relies on Enter moving the focus from the purpose to the name.
    await field(page, 'What is it for?').press('Enter');
    await page.keyboard.type('Our shop');
    await button(page, 'Marketing').click();
    // The suggestion is selected, but not what the user has typed.
    const purpose = field(page, 'What is it for?');
    // The first click selects the suggestion, so "Selling" replaces it. The second click must not
    // select anything, so " bread" is appended. Leaving the field in between makes the second
    // click focus it anew.
    for (const typed of ['Selling', ' bread']) {
      await purpose.click();
      // The browser build selects the text in a later task.
      await page.waitForTimeout(100);
      await page.keyboard.type(typed);
      await purpose.blur();
    }
    expect(await purpose.inputValue()).toBe('Selling bread');
    await button(page, 'Next').click();
    await button(page, 'Remove Theo').click();
    await page.waitForTimeout(STEP_DELAY_MS);
    await button(page, 'Next').click();
    await page.waitForTimeout(STEP_DELAY_MS);
    // The space is created although the app gets no response. If the retry created another one,
    // "Our shop" would be found twice below.
    server.failNext('spaces/createWithTeam', 'cutAfter');
    await button(page, 'Create space').click();
    await field(page, 'Message Wemblet').waitFor();
    await chat(page, 'Ivy').waitFor({ timeout: 5000 });
    await page.getByText('Our shop').waitFor();
    expect(await page.getByText('Our shop').count()).toBe(1);
  }),
);

test(
  'creates a group and opens its chat',
  story(async ({ page }) => {
    await openInbox(page);
    await startMaking(page, 'New group chat');
    await button(page, 'Juno').click();
    await button(page, 'Mira').click();
    // Backspace in the empty search field removes the bot chosen last, here Mira. That leaves
    // Juno, and Otto is added after it, which gives the name "Juno, Otto".
    await field(page, 'Search bots').press('Backspace');
    await button(page, 'Otto').click();
    await button(page, 'Next').click();
    await button(page, 'Skip').click();
    await field(page, 'Message Juno, Otto').waitFor();
    await goBack(page);
    await chat(page, 'Juno, Otto').waitFor();
  }),
);

test(
  'creates an organization once despite a late response, then renames and deletes it',
  story(async ({ page, server }) => {
    await openInbox(page);
    await openOrganization(page);
    await button(page, 'Create organization').click();
    await field(page, 'Name').fill('Bakery');
    // The organization has to show up while the answer is still held back, so `answer` is called
    // only after its button has been seen.
    const answer = server.holdAnswers('organizations/create');
    await button(page, 'Create').click();
    await button(page, 'Bakery').waitFor();
    answer();
    // A repeated creation would make it four.
    expect(server.world.organizations).toHaveLength(3);

    await openOrganization(page);
    await field(page, 'Name').fill('Bakery & café');
    // Goes back while the field is focused.
    await page.goBack();
    // Nothing was pressed to save the new name, so leaving the screen must have done it. The label
    // of the confirmation field below contains the name and is found only if the change was taken
    // over.
    await button(page, /^Organization/).click();
    await button(page, 'Delete organization').click();
    await field(page, 'Type Bakery & café to confirm').fill('Bakery & café');
    await button(page, 'Delete').click();
    await button(page, 'Ada & friends').waitFor();
  }),
);

test(
  'joins an organization by its code despite a lost response',
  story(async ({ page, server }) => {
    await openInbox(page);
    await page.goto(`${server.address}/join-team`);
    await goBack(page);
    await openOrganization(page);
    await button(page, 'Join team').click();
    // The 43 characters are entered with a space at either end, and joining has to work
    // regardless.
    await field(page, 'Invitation code').fill(` ${'x'.repeat(43)} `);
    server.failNext('organizations/acceptSeat', 'cutAfter');
    await button(page, 'Join team').click();
    await button(page, 'Lindholm & Daughters').waitFor();
  }),
);

test(
  'search opens a message of an unread chat, and a chat of another space',
  story(async ({ page, server }) => {
    server.fillThread('bot-otto', 200);
    // This message arrives last and makes the chat unread. Opening a search result must still lead
    // to the old message, not to this one.
    server.receive('bot-otto', { role: 'bot', blocks: [{ kind: 'text', text: 'Done' }] });
    await openInbox(page);
    await button(page, 'Search').click();
    await field(page, 'Search').fill('50: ');
    // Keeps the chat from being confirmed as read until the position has been measured.
    const answer = server.holdAnswers('threads/markRead');
    // The word boundary matters: with 200 messages, "150: " contains "50: " as well, but has no
    // boundary before the 5.
    await button(page, /^Otto, Message, .*\b50: /).click();
    const found = page.getByText(/^50: /);
    await found.waitFor();
    // Leaves time for a late scroll, which would move the message away from the top part of the
    // window.
    await page.waitForTimeout(500);
    expect((await found.boundingBox())!.y).toBeLessThan(300);
    answer();

    await goBack(page);
    await button(page, 'Search').click();
    await field(page, 'Search').fill('pumpkin');
    await button(page, /^Autumn menu, Group/).click();
    await page.getByText('Pumpkin soup or onion tart?').waitFor();
  }),
);

test(
  'moves a ticket on the board',
  story(async ({ page, server }) => {
    await openInbox(page);
    await page.goto(`${server.address}/board`);
    await button(page, /^Pay the deposit/).click();
    await page.getByRole('menuitem', { name: 'Done' }).click();
    await page.getByText('Blocked').waitFor({ state: 'hidden' });
    // After a reload, the state comes from the server, so the move must have been stored and not
    // just displayed.
    await page.reload();
    // `count` doesn't wait. Without waiting for the ticket first, the check below would also pass
    // on a page that is still empty.
    await button(page, /^Pay the deposit/).waitFor();
    expect(await page.getByText('Blocked').count()).toBe(0);
  }),
);

test(
  'selecting another organization scrolls to its chats',
  story(async ({ page }) => {
    await openInbox(page);
    // Only the lower edge is compared, which suffices for a row that starts below the window.
    const isInView = () =>
      chat(page, 'Sol').evaluate((row) => row.getBoundingClientRect().bottom < innerHeight);
    // Makes sure that there is something to scroll. If the row were visible from the start, the
    // loop below would prove nothing.
    expect(await isInView()).toBe(false);
    await page.getByTestId('organization-menu').click();
    await page.getByRole('menuitemradio', { name: 'Harbour Café' }).click();
    // The loop has no limit of its own. If the list never scrolls, the timeout of the test ends
    // it.
    while (!(await isInView())) await page.waitForTimeout(50);
  }),
);
