/*
 * Tests the settings of a bot: saving edits, switches whose responses overlap, the export, and
 * typing in long instructions. Besides the screen, the tests read the bot in the server's world,
 * which shows what was really saved. Two of them control the responses, cutting one off or
 * delaying it, and the one about the export inspects the browser's storage.
 */
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

test(
  'changes name, avatar, model and instructions of a bot despite a lost response',
  story(async ({ page, server }) => {
    // Looks the bot up at each use, so that the checks see its current state.
    const otto = () => server.world.bots.get('bot-otto')!;
    const [model] = server.world.models.catalog;
    // Forty more models make a long list to search. They are copies of the first one with their
    // own id and label, so "model 33" finds the copy with the index 33.
    for (let index = 0; index < 40; index += 1)
      server.world.models.catalog.push({
        ...model!,
        id: `model-${index}`,
        label: `Model ${index}`,
        managed: true,
      });
    await openInbox(page);
    await chat(page, 'Otto').click();
    await button(page, 'Profile').click();
    await button(page, 'Edit').click();

    await button(page, 'Edit name').click();
    await page.getByRole('textbox', { name: 'Name' }).fill('Bea');
    await button(page, 'Save').click();
    await page.getByText('Bea', { exact: true }).last().waitFor();
    await button(page, 'Edit avatar').click();
    await page.getByRole('radio', { name: 'Color 3' }).click();
    await button(page, 'Done').click();

    await button(page, 'Advanced').click();
    await button(page, 'Model').click();
    await page.getByRole('textbox', { name: 'Search' }).fill('model 33');
    await button(page, /^Model 33/).click();
    await page.getByRole('textbox', { name: 'Instructions' }).fill('Count everything.');
    server.failNext('bots/update', 'cutAfter');
    await button(page, 'Save').click();

    // Finding this button again means that the editor has closed after saving, even though the
    // response was lost.
    await button(page, 'Edit').click();
    expect(otto()).toMatchObject({
      name: 'Bea',
      color: '#6A6BF5::shape_3',
      modelId: 'model-33',
      instructions: 'Count everything.',
    });

    await button(page, 'Advanced').click();
    await button(page, 'Instruction history').click();
    // Goes back to the version of the renaming, from before the instructions were replaced, hence
    // the original text below.
    await page.getByRole('menuitem', { name: /Rename/ }).click();
    await button(page, 'Restore').click();
    await page
      .getByText(/^You are Otto/)
      .first()
      .waitFor();
    // The newest entry is at the end. Restoring adds an entry of its own instead of removing later
    // ones.
    expect(otto().instructionHistory?.at(-1)?.reason).toBe('Restore');
  }),
);

test(
  'two switches keep their values when the responses arrive out of order',
  story(async ({ page, server }) => {
    await openInbox(page);
    await page.goto(`${server.address}/bot-settings?botId=bot-otto`);
    await button(page, 'Advanced').click();
    const [first, second] = ['Daily check-ins on unfinished work', 'Manage other bots'].map(
      (name) => page.getByRole('switch', { name }),
    );
    // The expected result is the opposite of this value, so the test doesn't depend on the
    // default.
    const isOn = await second!.isChecked();
    const isSaved = () => page.waitForResponse(/bots\/update/);
    const answer = server.holdAnswers('bots/update');
    const asked = page.waitForRequest(/bots\/update/);
    await first!.click();
    await asked;
    // Gives the first request time to reach the server, so that its response is the one held back.
    await page.waitForTimeout(200);
    // Sets up a new hold and lifts it at once, so the second switch gets its response while
    // `answer` still keeps the first.
    server.holdAnswers('bots/update')();
    // The wait starts before the click, or a fast response could be missed.
    await Promise.all([isSaved(), second!.click()]);
    // Now the older response arrives last. It was made before the second change, and must not
    // reset that switch.
    await Promise.all([isSaved(), answer()]);
    await page.waitForTimeout(200);
    expect(await second!.isChecked()).toBe(!isOn);
    expect(server.world.bots.get('bot-otto')!.fleetManagement).toBe(!isOn);
  }),
);

test(
  'the file of an exported bot is deleted with the session',
  story(async ({ page, server }) => {
    await openInbox(page);
    await page.goto(`${server.address}/bot-settings?botId=bot-otto`);
    await button(page, 'Advanced').click();
    const download = page.waitForEvent('download');
    await button(page, 'Export').click();
    expect((await download).suggestedFilename()).toBe('Otto.json');
    // Turns the whole storage, including IndexedDB, into text, so a simple search finds the export
    // wherever it is kept.
    const kept = async () => JSON.stringify(await page.context().storageState({ indexedDB: true }));
    expect(await kept()).toContain('bot-exports');

    await page.goto(`${server.address}/account`);
    await button(page, 'Sign out').click();
    await page.getByText('Sign in to Wemblix').waitFor();
    // The file may be deleted shortly after the sign-in screen appears.
    await page.waitForTimeout(100);
    expect(await kept()).not.toContain('bot-exports');
  }),
);

test(
  'typing at the end of long instructions scrolls along and keeps the focus',
  story(async ({ page, server }) => {
    // 500 times 9 characters make 4,500, far more than fits in the field.
    server.world.bots.get('bot-otto')!.instructions = 'Be kind. '.repeat(500);
    await openInbox(page);
    await page.goto(`${server.address}/bot-settings?botId=bot-otto`);
    await button(page, 'Advanced').click();
    const field = page.getByRole('textbox', { name: 'Instructions' });
    await field.press('Control+End');
    await page.waitForTimeout(500);
    // Sends the keys to whatever has the focus instead of to the field. If the focus were lost
    // while scrolling, letters would be missing at the end.
    await page.keyboard.type('And brief.', { delay: 20 });
    expect((await field.inputValue()).endsWith('And brief.')).toBe(true);
  }),
);
