import type { Page } from 'playwright-core';
import { approve, say } from './chatting';
import { button, chat, createStories, openInbox, type Scene } from './story';

const story = createStories();

const desktop = (page: Page) => page.frameLocator('iframe');
const window = (page: Page) => page.getByRole('dialog').first();
const inWindow = (page: Page, name: string) =>
  window(page).getByRole('button', { name, exact: true });
const ofOtto = ({ server }: Scene) => {
  const { bots, computers } = server.world;
  return computers.of(bots.get('bot-otto')!);
};

async function openComputer({ page, server }: Scene) {
  await page.goto(`${server.address}/computer?botId=bot-otto&name=Otto`);
  await desktop(page).getByText('Notes').waitFor();
}

test(
  "the user takes over a bot's computer and returns it, or skips the request",
  story(async (scene) => {
    const { page } = scene;
    await openInbox(page);
    await chat(page, 'Otto').click();
    await say(page, 'computer');
    await page.getByText('The prices are in the notes').last().waitFor();
    await say(page, 'takeover');
    await button(page, 'Open computer').click();
    await desktop(page).getByText('Corner Store').waitFor();

    await button(page, 'Take control').click();
    await inWindow(page, 'I’m done').waitFor();
    // The remote desktop captures the Tab key, so Tab stops before it and Enter moves the focus
    // into it.
    await inWindow(page, 'Close computer').press('Tab');
    await page.locator('[aria-label=Computer]:focus').press('Enter');
    await page.keyboard.press('!');
    await desktop(page).getByText('!').waitFor();
    await inWindow(page, 'I’m done').click();
    await window(page).waitFor({ state: 'hidden' });
    await page.goBack();
    await page.getByText('Thanks! I am in.').last().waitFor();

    await say(page, 'takeover');
    await button(page, 'Open computer').last().click();
    await button(page, 'Take control').click();
    await inWindow(page, 'Skip').click();
    await window(page).waitFor({ state: 'hidden' });
    await page.goBack();
    await page.getByText('Then I look for another shop.').last().waitFor();
  }),
);

test(
  'a failed login opens the computer',
  story(async ({ page }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    await say(page, 'recover');
    await approve(page, 'Sign in on the computer');
    await inWindow(page, 'I’m done').click();
    await window(page).waitFor({ state: 'hidden' });
    await page.goBack();
    await page.getByText('I am in, thanks.').last().waitFor();
  }),
);

test(
  'a lost desktop connection is retried once automatically, then by a button',
  story(async (scene) => {
    const { page, server } = scene;
    await openInbox(page);
    ofOtto(scene).state = 'running';
    await openComputer(scene);
    server.dropStreams();
    const pagesAsked = () => server.requests.filter(({ path }) => path === 'novnc/desktop').length;
    const before = pagesAsked();
    while (pagesAsked() < before + 2) await page.waitForTimeout(100);
    await desktop(page).getByText('Notes').waitFor();
    ofOtto(scene).write('Still here');
    await desktop(page).getByText('Still here').waitFor();

    server.dropStreams();
    await page.getByText('The screen connection closed.').waitFor();
    await button(page, 'Retry screen').click();
    await desktop(page).getByText('Still here').waitFor();
  }),
);

test(
  'a private computer starts after a failure, and recovers from a failed update',
  story(async (scene) => {
    const { page, server } = scene;
    await openInbox(page);
    ofOtto(scene).state = 'running';
    await openComputer(scene);
    const message = 'No computer hours are left';
    server.failNext('computer/boot', { status: 400, body: JSON.stringify({ json: { message } }) });
    await button(page, 'Private').click();
    await page.getByText(message).waitFor();
    await button(page, 'Try again').click();
    await desktop(page).getByText('Notes').waitFor();
    await page.getByText('Otto’s computer').first().waitFor();

    server.world.computers.failNextUpdate();
    await button(page, 'More computer actions').click();
    await page.getByRole('menuitem', { name: 'Update computer' }).click();
    await button(page, 'Recover computer').click();
    await page.getByText('Recovering Otto’s Computer').first().waitFor();
    await page.getByText('Recovering Otto’s Computer').first().waitFor({ state: 'hidden' });
    await desktop(page).getByText('Notes').waitFor();
  }),
);
