/*
 * Has the bot ask questions in a chat and checks what becomes of the answers, then covers undoing
 * a change of instructions and dealing with an unwanted sender. Short messages such as "ask" or
 * "learn" make the local server play a certain scene. Later steps build on the earlier ones, as
 * they share one conversation.
 */
import { say } from './chatting';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

test(
  'the user answers questions in the chat',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();

    await say(page, 'ask');
    // Wednesday is chosen before Tuesday, yet the summary below lists Tuesday first: the order of
    // the clicks must not matter.
    await button(page, 'Wednesday, 18:50').click();
    await button(page, 'Tuesday, 7:10').click();
    await button(page, 'Other').click();
    // Types without picking a field, so "Other" must have moved the focus to its input.
    await page.keyboard.type('by train');
    await page.keyboard.press('Enter');
    await page.getByText('Answered: Tuesday, 7:10, Wednesday, 18:50, by train').waitFor();

    // The connection is lost on submit. The answer must still be there after reconnecting.
    await say(page, 'question');
    await page.getByRole('textbox', { name: 'Type your answer' }).fill('Ada');
    await server.leave();
    await button(page, 'Send answer').click();
    await page.getByText('Could not reach the server').first().waitFor();
    await server.comeBack();
    // The answer isn't typed again, so the form must have kept "Ada" after the failure.
    await button(page, 'Send answer').click();
    await page.getByText('Answered: Ada').waitFor();

    await say(page, 'login');
    await button(page, 'Add').click();
    await page.getByLabel('Username').fill('ada');
    // Enter must move on to the password field, where the next text is typed.
    await page.keyboard.press('Enter');
    await page.keyboard.type('pumpkin-4711');
    await page.getByRole('switch', { name: 'Save to Vault' }).click();
    await button(page, 'Continue').click();
    await page.getByText('Sent', { exact: true }).waitFor();

    await say(page, 'otp');
    await button(page, 'Dismiss').click();
    await page.getByText('Dismissed').waitFor();
  }),
);

test(
  'a bot’s change of its instructions is undone, and an unknown sender is reported and blocked',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    // A function, because the instructions are read afresh before the change, after it, and after
    // the undo.
    const instructions = () => server.world.bots.get('bot-otto')!.instructions;
    const before = instructions();
    await say(page, 'learn');
    await page.getByText('Instructions updated').last().waitFor();
    expect(instructions()).not.toBe(before);
    // The request succeeds, but its response is lost.
    server.failNext('bots/restoreInstructions', 'cutAfter');
    await button(page, 'Undo').click();
    await button(page, 'Restored').waitFor();
    expect(instructions()).toBe(before);

    await say(page, 'stranger');
    const line = page.getByText(/^Lucky Winner: You have won/);
    const choose = async (entry: string) => {
      // Holds the button down for 800 ms, a long press that opens the menu.
      await line.click({ delay: 800 });
      await page.getByRole('menuitem', { name: entry }).click();
    };
    await choose('Report this');
    await page.getByText('Spam', { exact: true }).click();
    await page.getByText("Report sent. We'll review it.").waitFor();
    await button(page, 'OK').click();
    await choose('Block');
    await line.waitFor({ state: 'hidden' });
    // The array must have exactly one entry, so a report sent twice would fail, while further
    // properties of the report are ignored.
    expect(server.world.reports).toMatchObject([{ targetKind: 'message', reason: 'spam' }]);
  }),
);
