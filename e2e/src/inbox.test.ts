import { activateUiLocale, loadUiMessages, t, UI_LOCALE_STORAGE_KEY } from '@wemblix/i18n';
import { DE_MESSAGES } from '@wemblix/i18n/messages/de';
import { JA_MESSAGES } from '@wemblix/i18n/messages/ja';
import { said, say } from './chatting';
import { button, chat, createStories, goBack, openInbox } from './story';
import { faultyTexts } from './textsOnScreen';

const story = createStories();

test(
  'opening an unread chat marks it as read',
  story(async ({ page }) => {
    await openInbox(page);
    await button(page, /^Otto – Bookkeeping, unread/).click();
    await page.getByText('Are all invoices of September paid?').waitFor();
    await goBack(page);
    await button(page, /^Otto – Bookkeeping, (?!unread)/).waitFor();
  }),
);

test(
  'changes the notifications, section, pause and pin of a chat, and saves them',
  story(async ({ page }) => {
    await openInbox(page);
    for (const [change, label] of [
      ['Resume notifications', /^Juno – Travel, (?!notifications silenced)/],
      ['Pause', /^Juno – .*Paused$/],
      ['Money', /^Juno/],
    ] as const) {
      await chat(page, 'Juno').click({ delay: 600 });
      await button(page, change).click();
      await page.getByRole('dialog', { name: 'Juno' }).waitFor({ state: 'hidden' });
      await button(page, label).waitFor();
    }
    await button(page, 'Collapse Money').click();
    await chat(page, 'Juno').waitFor({ state: 'hidden' });
    await page.reload();
    await button(page, 'Expand Money').click();
    await chat(page, 'Juno').click({ delay: 600 });
    await button(page, 'Pin').click();
    await button(page, /^Juno – Travel$/).waitFor();
  }),
);

test(
  'counts the unread chats below after a fourth pinned chat has moved the others',
  story(async ({ page, server }) => {
    const pin = (id: string) => Object.assign(server.world.bots.get(id)!, { pinned: true });
    for (const id of ['bot-otto', 'bot-juno']) pin(id);
    server.addBots(10, 1);
    server.receive('bot-pixel', { role: 'bot', blocks: [{ kind: 'text', text: 'Done' }] });
    // Pixel is the last visible chat.
    await page.setViewportSize({ width: 412, height: 700 });
    await openInbox(page);
    await button(page, '3 unread, below').waitFor();
    pin('bot-3');
    await button(page, 'Search').click();
    await page.goBack();
    await button(page, '4 unread, below').waitFor();
  }),
);

test(
  'shows cached data while the server returns errors',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    await page.getByText('Are all invoices of September paid?').waitFor();
    for (const fault of [{ status: 503 }, 'cutBefore'] as const) {
      const recover = server.failAll(fault);
      await page.goto(server.address);
      await chat(page, 'Launch').waitFor();
      await chat(page, 'Otto').click();
      await page.getByText('Are all invoices of September paid?').waitFor();
      await page.getByText('showing the last loaded messages').waitFor();
      recover();
      await page.getByText('showing the last loaded messages').waitFor({ state: 'hidden' });
    }
  }),
);

test(
  'closing a chat by keyboard returns the focus to its row',
  story(async ({ page }) => {
    await openInbox(page);
    await chat(page, 'Otto').focus();
    await page.keyboard.press('Enter');
    await page.getByLabel('Message Otto').waitFor();
    await page.goBack();
    await page.waitForFunction(() => document.activeElement?.ariaLabel?.startsWith('Otto'));

    // Beside the inbox, opening another screen must not return the focus to the row.
    await page.setViewportSize({ width: 1000, height: 800 });
    await page.getByText('Pick a chat').waitFor();
    await chat(page, 'Otto').press('Enter');
    await button(page, 'Profile').press('Enter');
    await button(page, 'Edit').waitFor();
    await page.waitForTimeout(600);
    await page.keyboard.press('Tab');
    expect(await page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Otto, back');
  }),
);

test(
  'an alert is used by keyboard and returns the focus',
  story(async ({ page }) => {
    await openInbox(page);
    await chat(page, 'Otto').press('Enter');
    await button(page, 'Profile').press('Enter');
    await button(page, 'Edit').press('Enter');
    await button(page, 'Advanced').press('Enter');
    // While the alert is open, the button is busy.
    await button(page, 'Clear conversation').press('Enter');
    await page.getByRole('alertdialog').waitFor();
    // A user who is still typing must not answer it.
    await page.keyboard.type(' go');
    await page.keyboard.press('Enter');
    await page.getByRole('alertdialog').waitFor();
    await page.keyboard.press('Tab');
    await button(page, 'Cancel').and(page.locator(':focus')).press('Enter');
    await page.keyboard.press('Enter');
    await page.getByRole('alertdialog').waitFor();
    await page.keyboard.press('Escape');
    await page.keyboard.press('Enter');
    await page.getByRole('alertdialog').waitFor();
    await page.keyboard.press('Escape');

    await button(page, 'Thinking').press('Enter');
    await page.getByRole('menuitemradio', { name: 'Low' }).press('Space');
    await page.locator('[aria-label=Thinking][aria-description=Low]:focus').waitFor();

    const instructions = page.getByRole('textbox', { name: 'Instructions' });
    await instructions.fill('Count');
    void page.goBack().catch(() => {});
    await button(page, 'Cancel').click();
    await page.keyboard.type(' everything.');
    expect(await instructions.inputValue()).toBe('Count everything.');
  }),
);

test(
  'the split view keeps the state of the inbox, even while a screen covers it',
  story(async ({ page }) => {
    await openInbox(page);
    await page.setViewportSize({ width: 1000, height: 420 });
    await chat(page, 'Otto').click();
    await say(page, 'takeover');
    await button(page, 'Open computer').waitFor();

    const last = chat(page, 'Launch');
    await last.scrollIntoViewIfNeeded();
    const place = await last.boundingBox();
    await button(page, 'Open computer').click();
    await last.waitFor({ state: 'hidden' });
    await page.goBack();
    await last.waitFor();
    expect(await last.boundingBox()).toEqual(place);

    await button(page, 'Activity').click();
    const news = page.getByText('Recent', { exact: true });
    await news.waitFor();
    expect((await news.boundingBox())!.y).toBeGreaterThan(0);
  }),
);

test(
  'the activity opens in view, and shows its last rows until the server responds',
  story(async ({ page, server }) => {
    await openInbox(page);
    const news = page.getByText(/^(Working|Recent)$/).last();
    for (const name of ['Otto', 'Pixel']) {
      await chat(page, name).click();
      await say(page, 'Hi', name);
      await said(page, /^Hello!/).waitFor();
      await goBack(page);
      await button(page, 'Activity').click();
      await news.waitFor();
      expect((await news.boundingBox())!.y).toBeGreaterThan(0);
      await button(page, 'Activity').click();
    }

    const answer = server.hold('runs/list');
    await button(page, 'Activity').click();
    await news.waitFor();
    const { jobs } = server.world;
    const { run } = jobs.at(-1)!;
    const done = { status: 'completed', completedAt: new Date().toISOString() } as const;
    for (const id of ['run-1', 'run-2', 'run-3'])
      jobs.push({ prompt: 'Paint', run: { ...run, ...done, id } });
    answer();
    await page.getByText('Done: Paint').first().waitFor();
    expect((await news.boundingBox())!.y).toBeGreaterThan(0);
  }),
);

describe.each([
  ['de', DE_MESSAGES],
  ['ja', JA_MESSAGES],
] as const)('in the language "%s"', (locale, dictionary) => {
  beforeAll(async () => {
    await loadUiMessages(locale);
    activateUiLocale(locale);
  });
  afterAll(() => void activateUiLocale('en'));

  test(
    'all texts are translated and fit',
    story(
      async ({ page, server }) => {
        const spaces = [...server.world.spaces.values()].map(({ name }) => name);
        const faults: Record<string, string[]> = {};
        const look = async (place: string) => {
          const found = await faultyTexts(page, dictionary, spaces);
          if (found.length > 0) faults[place] = found;
        };
        await button(page, t('Sign in')).waitFor();
        await look('sign-up');
        await openInbox(page);
        await look('inbox');
        await button(page, t('Create')).click();
        await page.getByRole('menu').waitFor();
        await look('create menu');
        await page.keyboard.press('Escape');
        await chat(page, 'Otto').click({ delay: 600 });
        await page.getByRole('dialog', { name: 'Otto' }).waitFor();
        await look('chat sheet');
        await button(page, t('Cancel')).click();
        await chat(page, 'Otto').click();
        await page.getByRole('textbox').fill('fail');
        await button(page, t('Send')).click();
        await button(page, t('Details')).waitFor();
        await look('thread');
        await page.getByText('Are all invoices of September paid?').click({ delay: 600 });
        await page.getByRole('menuitem').first().waitFor();
        await look('message menu');
        expect(faults).toEqual({});
      },
      { [UI_LOCALE_STORAGE_KEY]: locale },
    ),
  );
});
