import { activateUiLocale, loadUiMessages, t, UI_LOCALE_STORAGE_KEY } from '@wemblix/i18n';
import type { Page } from 'playwright-core';
import { button, createStories, openInbox } from './story';

const story = createStories();

const openChat = async (page: Page, botId: string, name: string) => {
  await openInbox(page);
  await page.goto(
    new URL(`/thread?botId=${botId}&spaceId=space-studio&name=${name}`, page.url()).href,
  );
  await button(page, t('Creative apps')).waitFor();
};
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
const choose = async (page: Page, question: string | RegExp, answer: string) => {
  await button(page, question).click();
  await page.getByRole('radio', { name: answer }).click();
};
const picture = { name: 'chair.png', mimeType: 'image/png', buffer: Buffer.from('chair') };

test(
  'a creative app fills the composer with its options and an image',
  story(async ({ page, server }) => {
    await openChat(page, 'bot-pixel', 'Pixel');
    await button(page, 'Creative apps').click();
    await choose(page, 'All categories', 'Ad creative');
    await field(page, 'Search apps').fill('Campana');
    await button(page, /^Campaign image/).click();
    await button(page, 'Play Campaign image').click();
    await page.locator('video[aria-label="Campaign image"]').waitFor();

    await choose(page, /^What text should appear/, 'Enter the exact wording');
    expect(await button(page, 'Prepare in chat').isDisabled()).toBe(true);
    await field(page, 'Exact wording').fill('Open again');
    await choose(page, /^How should we use your reference/, 'Keep the original image intact');

    const pick = async (file: typeof picture) => {
      const chooser = page.waitForEvent('filechooser');
      await button(page, 'Choose reference image').click();
      await (await chooser).setFiles(file);
    };
    await pick({ ...picture, name: 'chair.txt', mimeType: 'text/plain' });
    await page.getByRole('alert').getByText('Skipped chair.txt').waitFor();
    await pick(picture);

    await page.getByText('chair.png').waitFor();
    expect(await field(page, 'Message Pixel').inputValue()).toMatch(
      /^Create the main picture .+\nExact wording: Open again\nKeep the original image intact/,
    );
    expect(server.requests.some(({ path }) => path === 'threads/send')).toBe(false);
  }),
);

test(
  "apps that load later don't move the row that is being touched",
  story(async ({ page, server }) => {
    const answer = server.hold('creativeWorkflows/list');
    await openChat(page, 'bot-wren', 'Wren');
    await button(page, 'Creative apps').click();
    const row = button(page, /^Voice changer/);
    // The row is visible before the animation of the sheet ends.
    await row.click({ trial: true });
    const touches = await page.context().newCDPSession(page);
    const touch = (type: string, ...touchPoints: { x: number; y: number }[]) =>
      touches.send('Input.dispatchTouchEvent', { type: type as 'touchStart', touchPoints });
    await touch('touchStart', { x: 200, y: 600 });
    const before = await row.boundingBox();
    answer();
    await page.locator('img[src*="/creative-apps/"]').first().waitFor();
    await page.waitForTimeout(500);
    const after = await row.boundingBox();
    await touch('touchEnd');
    expect(Math.abs(after!.y - before!.y)).toBeLessThan(40);
  }),
);

test('without a server, the apps of other providers are available, also in Spanish', async () => {
  await loadUiMessages('es');
  activateUiLocale('es');
  try {
    await story(
      async ({ page, server }) => {
        await openChat(page, 'bot-pixel', 'Pixel');
        server.failAll('cutBefore');
        await button(page, t('Creative apps')).click();
        await field(page, t('Search apps')).fill('maqueta taza');
        await button(page, /^Diseño en taza/).click();
        await choose(page, /^¿Quién aparecerá\?/, 'Solo el producto');
        const chooser = page.waitForEvent('filechooser');
        await button(page, t('Create a variant here')).click();
        await (await chooser).setFiles(picture);
        await page.getByText('chair.png').waitFor();
        expect(await field(page, t('Message {name}', { name: 'Pixel' })).inputValue()).toMatch(
          /^Edita la imagen de referencia\. Estampa el diseño en una taza .+\nSolo el producto/,
        );
      },
      { [UI_LOCALE_STORAGE_KEY]: 'es' },
    )();
  } finally {
    activateUiLocale('en');
  }
});
