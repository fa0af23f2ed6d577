/*
 * Drives the app in a browser through two stories: keeping a secret in the vault of a space, and
 * linking a payment wallet and then restricting data sharing. Each story opens the inbox first,
 * moves between screens by URL, and waits for visible text or switches before going on. The vault
 * story also reads the server's request log, codes and settings.
 */
import type { Page } from 'playwright-core';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

/**
 * Resolves the path against the current URL, so the page must already be on the app's origin.
 */
const goTo = (page: Page, screen: string) => page.goto(new URL(screen, page.url()).href);
/**
 * Clicks without looking at the current state, so the same call turns a switch on or off.
 */
const turn = (page: Page, name: string) => page.getByRole('switch', { name }).click();

test(
  'a secret of a space is shown after confirming an e-mailed code, and deleted with its vault',
  story(async ({ page, server }) => {
    await openInbox(page);
    await goTo(page, '/space?spaceId=space-studio&name=Studio');
    await turn(page, 'Customize Vault');
    await page.getByText('Nothing saved yet.').waitFor();
    await button(page, 'New item').click();
    await page.getByRole('menuitem', { name: 'Variable' }).click();
    await page.getByLabel('Name').fill('npm_token');
    await page.getByLabel('Value').fill('pumpkin-4711');
    await button(page, 'Save').click();

    server.accounts.demo.password = '';
    const field = page.getByRole('dialog', { name: "Confirm it's you" }).getByLabel('Code');
    // Returns the total of code requests so far, not just its own: 1, then 2 after cancelling, and
    // still 2 after the reload.
    const requestCode = async () => {
      await page.getByText('••••••••').click();
      await button(page, 'Email me a code').click();
      await field.waitFor();
      return server.requests.filter(({ path }) => path.includes('request-identity-code')).length;
    };
    // The name was entered as npm_token but is listed as $NPM_TOKEN.
    await button(page, /^\$NPM_TOKEN/).click();
    expect(await requestCode()).toBe(1);
    await button(page, 'Cancel').click();
    expect(await requestCode()).toBe(2);
    // The code is still valid if the app ends while the user reads it.
    await page.reload();
    await button(page, /^\$NPM_TOKEN/).click();
    expect(await requestCode()).toBe(2);
    await field.fill('1');
    await button(page, 'Continue').click();
    await page.getByText('Invalid code').waitFor();
    await field.fill(server.accounts.codes.get(server.accounts.demo.email)!);
    await button(page, 'Continue').click();
    await page.getByText('pumpkin-4711').waitFor();

    await goTo(page, '/space?spaceId=space-studio&name=Studio');
    await turn(page, 'Customize Vault');
    await button(page, 'Delete').click();
    // Wait for the switch to go off before reading the server's state, which the deletion must
    // have reached by then.
    await page.getByRole('switch', { name: 'Customize Vault', checked: false }).waitFor();
    expect(server.world.settings.ofSpace('space-studio').vault.list()).toEqual([]);
  }),
);

test(
  'a payment wallet is linked, and the use of data is restricted',
  story(async ({ page }) => {
    await openInbox(page);
    await goTo(page, '/wallet');
    await button(page, 'Connect Purse').click();
    await page.getByText('PURS-4821').waitFor();
    // Start listening before the click, or the event of the new page could be missed. The promise
    // is awaited below.
    const opened = page.context().waitForEvent('page');
    await button(page, 'Open').click();
    await button(await opened, 'Allow').click();
    await button(page, 'Disconnect').waitFor();

    await goTo(page, '/ai-data-sharing');
    await turn(page, 'Allow Hosted models on mobile');
    // goTo loads a new document, so wait for the change to show first.
    await page.getByRole('switch', { name: 'Allow Hosted models', checked: false }).waitFor();
    await goTo(page, '/');
    await chat(page, 'Otto').click();
    await page.getByRole('textbox').last().fill('Hello');
    await button(page, 'Send').click();
    await page.getByText('Share data with Hosted models?').waitFor();
    await button(page, 'Allow').click();
    await goTo(page, '/ai-data-sharing');
    // Allowing the use in the chat has turned the switch on again.
    await page.getByRole('switch', { name: 'Allow Hosted models', checked: true }).waitFor();
  }),
);
