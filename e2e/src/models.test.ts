/*
 * Tests the model settings, reached from a chat or at `/models`, and compares the result with the
 * connections and roles in the server's `world`. The first test also collects what the page sent,
 * logged and stored, to prove that a typed API key appears only in requests to `models/connect`.
 * The others cover fallback order, sign-in by code and a long list.
 */
import type { LocalServer } from '@wemblix/local-server';
import type { Locator, Page } from 'playwright-core';
import { say } from './chatting';
import { button, chat, createStories, openInbox } from './story';

const story = createStories({ wantsReports: true });

const KEY = 'sk-typed-by-hand-7c41';

function disconnectAll({ world: { models } }: LocalServer) {
  // Copies the ids first, so the loop doesn't depend on entries that `disconnect` removes.
  for (const id of [...models.connections.keys()]) models.disconnect(id);
}
/** Pastes without clearing the field first. */
async function paste(field: Locator, text: string) {
  // The text is selected after the focus event.
  await field.click({ delay: 100 });
  // Inserts everything at once, without key presses, in place of the selection. If the old text
  // weren't selected, "wrong" and "right" would end up joined.
  await field.page().keyboard.insertText(text);
}
const keyField = (page: Page) => page.getByRole('textbox', { name: 'API key', exact: true });
async function openModels(page: Page, address: string) {
  await openInbox(page);
  await page.goto(`${address}/models`);
}

/** All data that the page has stored. */
const storedData = async (page: Page) =>
  JSON.stringify([
    await page.context().storageState({ indexedDB: true }),
    await page.evaluate(() => [{ ...sessionStorage }, location.href, history.state]),
  ]);

test(
  'a rejected message is sent once a model is connected, and the API key is stored nowhere',
  story(async ({ page, server, consoleLines }) => {
    disconnectAll(server);
    await openInbox(page);
    await chat(page, 'Otto').click();
    await say(page, 'Hello there');
    await button(page, 'Add model').click();

    await button(page, /^Choose a model/)
      .first()
      .click();
    await button(page, /^OpenAI$/).click();
    // The wrong key contains `KEY` as well, so the final check also finds a leak of this rejected
    // one.
    await keyField(page).fill(`${KEY}-wrong`);
    await button(page, 'Connect API key').click();
    await page.getByText('API key was rejected by the provider.').waitFor();
    await paste(keyField(page), KEY);
    await button(page, 'Connect API key').click();
    await button(page, /^General 2 mini/).click();
    await button(page, /^General 2 mini/).waitFor();
    await page.goBack();

    await button(page, /Tap to retry/).click();
    await page
      .getByText(/Hello there/)
      .last()
      .waitFor();
    await button(page, /Tap to retry/).waitFor({ state: 'hidden' });
    expect(server.world.models.connections.size).toBe(1);

    // Waits from before the error is raised, since the report could be sent immediately.
    const report = page.waitForRequest(/monitoring\/native/);
    await page.evaluate(() => dispatchEvent(new ErrorEvent('error', { error: new Error('Oh') })));
    // Connecting has to send the key, so these requests are left out of the search.
    const elsewhere = server.requests.filter(({ path }) => path !== 'models/connect');
    const told = [
      (await report).postData(),
      ...consoleLines,
      ...elsewhere.map((request) => JSON.stringify(request)),
      await storedData(page),
    ].join('\n');
    // Proves that the collected text has real content. Otherwise the next check could pass on
    // empty data.
    expect(told).toContain('Hello there');
    expect(told).not.toContain(KEY);
  }),
);

test(
  'fallback models are reordered despite a server error',
  story(async ({ page, server }) => {
    await openModels(page, server.address);
    const row = (name: string) => button(page, new RegExp(`^${name}`)).first();
    const choose = async (name: string, action: string) => {
      // Holding for 700 ms is a long press, which opens the menu of the row.
      await row(name).click({ delay: 700 });
      await page.getByRole('menuitem', { name: action }).click();
    };
    await row('Medium 1').waitFor();
    server.failNext('models/setRole', { status: 400 });
    await choose('Medium 1', 'Move up');
    await page.getByText('Something went wrong. Try again.').waitFor();
    const primary = () => server.world.models.roleView('main').primary?.modelId;
    // The failed request must leave the server's order unchanged, so the second "Move up" starts
    // from the same state.
    expect(primary()).toBe('large-1');
    await choose('Medium 1', 'Move up');
    // Medium 1 is now primary and Large 1 its only backup, so removing Large 1 sends an empty
    // list. The row can disappear before the server has answered, and reading the role then would
    // be too early.
    const removed = page.waitForResponse(
      (response) => response.request().postData()?.includes('"backups":[]') ?? false,
    );
    await choose('Large 1', 'Remove');
    await row('Large 1').waitFor({ state: 'hidden' });
    await removed;
    expect(server.world.models.roleView('main')).toMatchObject({
      primary: { modelId: 'medium-1' },
      backups: [],
    });
  }),
);

test(
  'signs in to a provider by its code, after a wrong one',
  story(async ({ page, server }) => {
    disconnectAll(server);
    await openModels(page, server.address);
    await button(page, 'Add provider').click();
    await button(page, 'Anthropic').click();
    await button(page, 'Sign in with your subscription').click();
    const code = page.getByRole('textbox', { name: 'Authorization code' });
    await code.fill('wrong');
    await button(page, 'Submit').click();
    await page.getByText('This code is not right. Copy it again.').waitFor();
    await paste(code, 'right');
    await button(page, 'Submit').click();
    await page.getByText('Saved.').waitFor();
    await button(page, 'Disconnect').click();
    // The first click asks for confirmation with a button of the same name, and `last()` picks
    // that one.
    await page.getByRole('button', { name: 'Disconnect' }).last().click();
    await button(page, 'Add provider').waitFor();
    expect(server.world.models.connections.size).toBe(0);
  }),
);

test(
  'a list of 400 models opens at the selected one',
  story(async ({ page, server }) => {
    const { models } = server.world;
    // Index 361 is the 362nd model, hence "Model 362" below.
    const modelId = models.catalog.filter(({ provider }) => provider === 'openrouter')[361]!.id;
    models.connect({ provider: 'openrouter', modelId, apiKey: 'sk-sample-key', makeDefault: true });
    await openModels(page, server.address);
    await button(page, /Model 362/).click();
    const chosen = page.getByText('Model 362', { exact: true }).last();
    await chosen.waitFor();
    const { y } = (await chosen.boundingBox())!;
    // The row must be within the screen, in pixels from its top. In a list that opened at its
    // start, with rows of 40 pixels, it would be about 14,440 pixels down.
    expect(y).toBeGreaterThan(200);
    expect(y).toBeLessThan(700);
    await page.getByRole('textbox', { name: 'Search' }).fill('model 399');
    await page.getByText('Model 399', { exact: true }).click();
    await button(page, /Model 399/).waitFor();
  }),
);
