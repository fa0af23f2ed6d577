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

/**
 * Contains neither its font nor a map of the font's characters, like many PDFs in Japanese. Below
 * the text is a black JPEG 2000 image.
 */
const MENU = `%PDF-1.5
1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj
2 0 obj <</Type /Pages /Count 1 /Kids [3 0 R]>> endobj
3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 400 400] /Contents 4 0 R
  /Resources <</Font <</F 5 0 R>> /XObject <</I 8 0 R>>>>>> endobj
4 0 obj <</Length 67>> stream
BT /F 60 Tf 50 300 Td <93FA967B8CEA> Tj ET 400 0 0 99 0 0 cm /I Do
endstream endobj
5 0 obj <</Type /Font /Subtype /Type0 /BaseFont /HeiseiMin-W3 /Encoding /90ms-RKSJ-H
  /DescendantFonts [6 0 R]>> endobj
6 0 obj <</Type /Font /Subtype /CIDFontType0 /BaseFont /HeiseiMin-W3 /FontDescriptor 7 0 R
  /CIDSystemInfo <</Registry (Adobe) /Ordering (Japan1) /Supplement 2>>>> endobj
7 0 obj <</Type /FontDescriptor /FontName /HeiseiMin-W3 /Flags 4>> endobj
8 0 obj <</Subtype /Image /Width 8 /Height 8 /ColorSpace /DeviceGray /BitsPerComponent 8
  /Filter [/ASCIIHexDecode /JPXDecode] /Length 181>> stream
ff4fff510029000000000008000000080000000000000000000000080000000800000000000000000001070101ff
52000c00000001000004040001ff5c00044040ff90000a0000000000160001ff93df8028115054a36fffd9>
endstream endobj
trailer <</Root 1 0 R>>`;

test(
  'shows a scanned PDF in Japanese, also in older browsers',
  story(async ({ page, server }) => {
    // Like Chromium before version 124.
    await page.addInitScript('delete ReadableStream.prototype[Symbol.asyncIterator]');
    server.world.artifacts.add({
      botId: 'bot-otto',
      spaceId: 'space-home',
      name: 'Menu.pdf',
      mimeType: 'application/pdf',
      contentBase64: btoa(MENU),
    });
    await openFiles(page);
    await button(page, /^Menu\.pdf/).click();
    const content = page.frameLocator('iframe').frameLocator('iframe').locator('canvas');
    await content.filter({ hasText: '日本語' }).waitFor();
    const lastPixel = () =>
      content.evaluate((canvas: HTMLCanvasElement) =>
        canvas
          .getContext('2d')!
          .getImageData(canvas.width - 1, canvas.height - 1, 1, 1)
          .data.join(),
      );
    while ((await lastPixel()) !== '0,0,0,255') await page.waitForTimeout(100);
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
