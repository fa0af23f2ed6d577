import type { Page } from 'playwright-core';
import { button } from './story';

/** The message field of a chat. */
export const composer = (page: Page, name = 'Otto') =>
  page.getByRole('textbox', { name: `Message ${name}` });

export async function say(page: Page, text: string, name?: string) {
  await composer(page, name).fill(text);
  await button(page, 'Send').click();
}

/** A text in the chat, excluding the live region for screen readers. */
export const said = (page: Page, text: string | RegExp) =>
  page.getByText(text).and(page.locator(':not([aria-live])')).last();

/** Presses a button of an approval, which ignores taps right after the messages have moved. */
export async function approve(page: Page, name: string) {
  await button(page, name).waitFor();
  await page.waitForTimeout(1000);
  await button(page, name).click();
}

export async function attachFile(
  page: Page,
  file: { name: string; mimeType: string; buffer: Buffer },
) {
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Attach file').click();
  await page.getByRole('menuitem', { name: 'File' }).click();
  await (await chooser).setFiles(file);
}
