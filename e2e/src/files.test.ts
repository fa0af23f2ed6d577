import type { CDPSession, Page } from 'playwright-core';
import { button, createStories, openInbox } from './story';

const story = createStories();

const openFiles = async (page: Page) => {
  await openInbox(page);
  await page.goto(new URL('/artifacts', page.url()).href);
  await button(page, /^Seats\.html/).waitFor();
};

test(
  'opens a file in an older version, shares it and deletes it',
  story(async ({ page }) => {
    await openFiles(page);
    await button(page, /^Plan for the evening/).click();
    await page.getByText('19:00 Dinner').waitFor();
    await button(page, /^v3/).click();
    await page.getByRole('radio', { name: /^v1/ }).click();
    await page.getByText('19:00 Dinner').waitFor({ state: 'hidden' });
    await page.getByText('18:00 Doors open').waitFor();

    const download = page.waitForEvent('download');
    await button(page, 'Share').click();
    expect((await download).suggestedFilename()).toBe('Plan_for_the_evening.md');

    await button(page, 'Delete').click();
    const question = page.getByRole('alertdialog');
    await question.getByText('This deletes all 3 versions').waitFor();
    await question.getByRole('button', { name: 'Delete' }).click();
    await button(page, /^Seats\.html/).waitFor();
    await button(page, /^Plan for the evening/).waitFor({ state: 'hidden' });
  }),
);

test(
  'finds a file among 300, although the loaded ones contain a match',
  story(async ({ page, server }) => {
    const { artifacts } = server.world;
    for (let number = 1; number <= 300; number += 1)
      artifacts.add({
        botId: 'bot-otto',
        spaceId: 'space-home',
        name: `${number % 90 === 80 ? 'Contract' : 'Receipt'} ${number}.txt`,
        contentBase64: btoa(`Number ${number}`),
        createdAt: new Date(Date.now() - 30 * 86_400_000 + number).toISOString(),
      });
    await openFiles(page);
    // Opens the search field.
    await page.getByRole('button').first().click();
    await page.getByPlaceholder('Search artifacts…').fill(' contract');
    await button(page, /^Contract 80/).click();
    await page.getByText('Number 80').waitFor();
  }),
);

type Finger = { x: number; y: number };
const touch = async (touches: CDPSession, ...steps: Finger[][]) => {
  for (const [at, touchPoints] of steps.entries())
    await touches.send('Input.dispatchTouchEvent', {
      type: at === 0 ? 'touchStart' : 'touchMove',
      touchPoints,
    });
  await touches.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
};

test(
  'an image is zoomed by pinching and closed by dragging',
  story(async ({ page }) => {
    await openFiles(page);
    await button(page, /^Harbour/).click();
    await button(page, 'Harbour.png').last().click();
    const picture = page.getByRole('img', { name: 'Harbour.png' }).last();
    await button(page, 'Close image').waitFor();
    const width = async () => (await picture.boundingBox())!.width;
    const atRest = await width();

    const touches = await page.context().newCDPSession(page);
    const pinched = (spread: number) => [
      { x: 206 - spread, y: 480 },
      { x: 206 + spread, y: 480 },
    ];
    await touch(touches, ...[20, 40, 60, 90, 120, 150].map(pinched));
    expect(await width()).toBeGreaterThan(2 * atRest);

    await touch(touches, ...[150, 120, 90, 60, 40, 20, 5].map(pinched));
    const dragged = (y: number) => [{ x: 206, y }];
    await touch(touches, ...[480, 500, 560, 620, 680].map(dragged));
    await button(page, 'Close image').waitFor({ state: 'hidden' });
    await button(page, 'Share').waitFor();
  }),
);
