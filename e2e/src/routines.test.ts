/*
 * Follows routines through chat, list and history. The first test lets a bot create one, then
 * switches it off and deletes it; the second looks through the past runs of a routine that the
 * server already has. Both open the screens by their address once openInbox is done.
 */
import { say } from './chatting';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

test(
  'a routine created by a bot is disabled and deleted',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Juno').click();
    await say(page, 'I need a routine', 'Juno');
    await page.getByText('Done: “News of the morning”').last().waitFor();

    await page.goto(`${server.address}/routines?botId=bot-juno`);
    await page.getByRole('switch', { name: 'Active: News of the morning' }).click();
    // The name contains the state, so this locator finds the row only after the switch has taken
    // effect, and the click waits for that.
    const row = button(page, 'News of the morning, Off');
    await row.click();
    await page.getByText(/^Paused, Weekdays/).waitFor();
    await page.goBack();
    // A short click on the row opened the routine, so this one is held for 600 ms to reach the
    // deletion.
    await row.click({ delay: 600, position: { x: 40, y: 20 } });
    await button(page, 'Delete').click();
    await page.getByText('Ask this Bot in chat to set up a routine.').waitFor();
    expect(server.world.routines.some(({ botId }) => botId === 'bot-juno')).toBe(false);
  }),
);

test(
  'the history of a routine shows why a run failed, and opens the messages of other runs',
  story(async ({ page, server }) => {
    await openInbox(page);
    const route = 'botId=bot-wren&routineId=routine-numbers&origin=profile';
    await page.goto(`${server.address}/routine?${route}`);
    // Matches full hours such as `9:00 AM`. It is looked up again when used, so `last` below
    // refers to the list with all older runs loaded.
    const runs = button(page, /\d:00 [AP]M/);
    const older = button(page, 'Load older runs');
    await older.click();
    await page.getByText('The model provider returned an error.').click();
    await button(page, 'Technical details').waitFor();
    await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
    await older.click();
    // The button disappears when no older runs are left, here after the second click.
    await older.waitFor({ state: 'hidden' });
    await runs.last().click();
    await page.getByText('30 new followers').waitFor();
  }),
);
