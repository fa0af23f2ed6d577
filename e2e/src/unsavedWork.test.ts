/*
 * Checks that changed settings, skills and forms aren't lost without a question, whichever way the
 * user leaves them. Tests change a field, try to leave by the header, the browser or another part
 * of the app, answer the question, and then look at the field or the server's data. Cancelling has
 * to keep both the screen and the text, and a failed save must keep them, too. The last two tests
 * use a wide window, where the inbox stays beside the open screen and offers more ways out.
 */
import { t } from '@wemblix/i18n';
import { signedInClient } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

/** Goes back by the button in the header of the top screen, and answers its confirmation. */
const goBack = (page: Page) =>
  page
    .getByLabel(/\bback$/i)
    .last()
    .click();
/** Not awaited, since the app may block the navigation. */
const browserBack = (page: Page) => void page.goBack().catch(() => {});
const question = (page: Page) => page.getByRole('alertdialog', { name: t('Save changes?') });
/**
 * Works only with unsaved changes, as it waits for the question. It also waits until the question
 * is gone, so that a following call can't find the old one.
 */
async function leave(page: Page, answer: string) {
  await goBack(page);
  await question(page).getByRole('button', { name: answer, exact: true }).click();
  await question(page).waitFor({ state: 'detached' });
}

test(
  'going back asks before it discards changed settings',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    await button(page, 'Profile').click();
    await button(page, 'Edit').click();
    // A locator looks up its element at each use, so it can be created before the field is shown
    // and stays valid when the editor is reopened.
    const instructions = page.getByRole('textbox', { name: 'Instructions' });
    await button(page, 'Advanced').click();
    await instructions.fill('Count everything.');
    await leave(page, 'Cancel');
    expect(await instructions.inputValue()).toBe('Count everything.');
    await leave(page, "Don't save");

    await button(page, 'Edit').click();
    await button(page, 'Advanced').click();
    await instructions.fill('Count everything twice.');
    // Only the next update fails. The first "Save" therefore keeps the editor open with an alert,
    // and the second one goes through with the same text.
    server.failNext('bots/update', { status: 400 });
    await leave(page, 'Save');
    await page.getByRole('alert').waitFor();
    await leave(page, 'Save');
    await button(page, 'Edit').waitFor();
    // The text comes from the second attempt, so the failed one hasn't cost the user any input.
    expect(server.world.bots.get('bot-otto')!.instructions).toBe('Count everything twice.');
    // Nothing is unsaved any more, so this goes back without a question.
    await goBack(page);
    await button(page, 'Profile').waitFor();
  }),
);

test(
  'a changed skill is saved, unless the session has ended',
  story(async ({ page, server }) => {
    await openInbox(page);
    await button(page, 'Account').click();
    await button(page, 'Skills').click();
    const text = page.getByRole('textbox', { name: 'SKILL.md' });
    await button(page, 'New skill').click();
    await text.waitFor();
    // Without input, going back needs no confirmation.
    await goBack(page);
    await button(page, 'New skill').click();
    await text.fill('---\nname: counting\ndescription: Counts.\n---\nCount.');
    await leave(page, 'Save');

    // The editor stays open after its own "Save", but not after that of the confirmation.
    await button(page, /^counting/).click();
    await text.fill('---\nname: counting\ndescription: Counts.\n---\nCount twice.');
    await button(page, 'Save').click();
    // The button is disabled once there is nothing left to save. Typing before that could mix the
    // new text with the save in progress.
    await button(page, 'Save').and(page.locator(':disabled, [aria-disabled=true]')).waitFor();
    await text.fill('---\nname: counting\ndescription: Counts.\n---\nCount thrice.');
    await leave(page, 'Save');
    await button(page, /^counting/).click();
    await page.getByText('Count thrice.').waitFor();
    await text.fill('Something else');
    // With the session ended on the server, saving leads to the sign-in screen instead of a
    // question.
    server.accounts.endSessions();
    await button(page, 'Save').click();
    await page.getByText(t('Sign in to Wemblix')).waitFor();
  }),
);

test(
  'the browser’s back button and reload ask, too',
  story(async ({ page }) => {
    await openInbox(page);
    await button(page, 'Account').click();
    await button(page, 'Skills').click();
    await button(page, 'New skill').click();
    const text = page.getByRole('textbox', { name: 'SKILL.md' });
    await text.fill('Half a thought');
    browserBack(page);
    // The browser has already been asked to go back, so the app has to hold the navigation until
    // this is answered.
    await question(page).getByRole('button', { name: 'Cancel' }).click();
    // Listens before the reload is triggered. This is the browser's own dialog for leaving a page,
    // not the question of the app.
    const dialog = page.waitForEvent('dialog');
    // The confirmation blocks the page, so `reload` can't be awaited.
    await page.evaluate(() => void setTimeout(() => location.reload()));
    // Dismissing it means staying, so the text has to be there still.
    await (await dialog).dismiss();
    expect(await text.inputValue()).toBe('Half a thought');
    browserBack(page);
    await question(page).getByRole('button', { name: "Don't save" }).click();
    await button(page, 'New skill').waitFor();
    // The address has to match the screen, even though an earlier step back was cancelled.
    await page.waitForURL(/skills$/);

    // Going back closes a menu or sheet before the screen below it.
    await page.goto(new URL('/', page.url()).href);
    await button(page, 'Account').click();
    await button(page, 'Vault').click();
    await button(page, 'New item').click();
    await page.getByRole('menu').waitFor();
    browserBack(page);
    await page.getByRole('menu').waitFor({ state: 'detached' });
    // The button can be used again only if going back closed just the menu and left the screen
    // below it open.
    await button(page, 'New item').click();
    await page.getByRole('menuitem', { name: 'Login' }).click();
    await page.getByLabel('Site').waitFor();
    browserBack(page);
    await page.getByLabel('Site').waitFor({ state: 'detached' });
    await button(page, 'New item').waitFor();

    // The same if the sheet contains an unsaved choice.
    await page.goto(new URL('/', page.url()).href);
    await chat(page, 'Otto').click();
    await button(page, 'Profile').click();
    await button(page, 'Edit').click();
    await button(page, 'Edit avatar').click();
    await page.getByRole('radio', { name: 'Color 5' }).click();
    browserBack(page);
    await page.getByRole('radio', { name: 'Color 5' }).waitFor({ state: 'detached' });
    // The first step back closed only the sheet. The chosen color still counts as a change of the
    // form, so the second step asks.
    browserBack(page);
    await question(page).getByRole('button', { name: "Don't save" }).click();
    await button(page, 'Edit').waitFor();

    // In a form with several steps, going back leads to the previous step.
    await page.goto(new URL('/', page.url()).href);
    await button(page, 'Create').click();
    await page.getByRole('menuitem', { name: 'New group chat' }).click();
    // The names may also occur in screens that were opened earlier. The last match belongs to the
    // form.
    for (const name of ['Mira', 'Otto']) await page.getByText(name, { exact: true }).last().click();
    await button(page, 'Next').click();
    await button(page, 'Skip').waitFor();
    // Must lead from the step with "Skip" to the one with "Next", not out of the form.
    browserBack(page);
    await button(page, 'Next').waitFor();
  }),
);

test(
  'unsaved settings of a bot in a deleted space stay open until the user leaves them',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Pixel').click();
    await button(page, 'Profile').click();
    await button(page, 'Edit').click();
    await button(page, 'Advanced').click();
    const instructions = page.getByRole('textbox', { name: 'Instructions' });
    await instructions.fill('Draw.');
    // A second client deletes the space, as if the user did so on another device. The page learns
    // of it only from the server.
    const elsewhere = await signedInClient(server);
    await elsewhere.call('spaces/remove', { spaceId: 'space-studio' });
    await button(page, 'Save').click();
    await page.getByRole('alert').waitFor();
    // Saving can't succeed any more, but the text stays so that the user can still copy it.
    expect(await instructions.inputValue()).toBe('Draw.');
    await leave(page, "Don't save");
    // The notice that the page is gone appears only after the user has given up the changes.
    await page.getByText(t("This page isn't available")).waitFor({ timeout: 25_000 });
    await button(page, 'OK').click();
    await chat(page, 'Otto').waitFor();
  }),
);

test(
  'in split view, deleting the space closes unsaved settings of its bot, unless it fails',
  story(async ({ page, server }) => {
    await page.setViewportSize({ width: 1000, height: 800 });
    await openInbox(page);
    await chat(page, 'Pixel').click();
    // This draft belongs to the chat, not to the settings. It comes up again when the space is
    // really deleted.
    await page.getByRole('textbox', { name: 'Message Pixel' }).fill('Draw a boat');
    await button(page, 'Profile').click();
    await button(page, 'Edit').click();
    await button(page, 'Advanced').click();
    const instructions = page.getByRole('textbox', { name: 'Instructions' });
    await instructions.fill('Draw.');
    // Two confirmations follow each other: the first is about the unsaved settings, the second
    // about the deletion itself.
    const deleteSpace = async () => {
      await button(page, 'Space actions for Studio').click();
      await page.getByRole('menuitem', { name: 'Delete space' }).click();
      await question(page).getByRole('button', { name: "Don't save" }).click();
      await button(page, 'Delete').click();
    };
    server.failNext('spaces/remove', { status: 400 });
    await deleteSpace();
    await page.getByText(t('Could not delete space')).waitFor();
    await button(page, 'OK').click();
    // The user has already chosen "Don't save", but the changes may be dropped only once the
    // deletion has succeeded.
    expect(await instructions.inputValue()).toBe('Draw.');

    // The failure was set for one request, so the same steps succeed now.
    await deleteSpace();
    // Offers to copy the message.
    await page.getByRole('alertdialog').getByText('Draw a boat').waitFor();
    await button(page, 'OK').click();
    await instructions.waitFor({ state: 'detached' });
  }),
);

test(
  'in split view, everything that closes the screen asks, too',
  story(async ({ page }) => {
    await page.setViewportSize({ width: 1000, height: 800 });
    await openInbox(page);
    const text = page.getByRole('textbox', { name: 'SKILL.md' });
    await chat(page, 'Pixel').click();
    await button(page, 'Account').click();
    await button(page, 'Skills').click();
    await button(page, 'New skill').click();
    await text.fill('Half a thought');
    const choose = async (menu: string, item: string) => {
      await button(page, menu).click();
      await page.getByRole('menu').getByText(item).click();
    };
    // The ways out run one after another on the same unsaved text, so each has to leave everything
    // as it was for the next. Choosing the chat that is already open counts as leaving, too.
    for (const leaveBy of [
      async () => browserBack(page),
      () => chat(page, 'Otto').click(),
      () => chat(page, 'Pixel').click(),
      () => button(page, 'Home').click(),
      () => choose('Ada & friends', 'Harbour Café'),
      () => choose('Create', 'New bot'),
      () => choose('Space actions for Studio', 'Delete space'),
    ]) {
      await leaveBy();
      await question(page).getByRole('button', { name: 'Cancel' }).click();
      expect(await text.inputValue()).toBe('Half a thought');
      // Cancelling must also undo the choice in the inbox: Studio has to remain the selected
      // space, even after choosing another organization.
      await page.getByRole('button', { name: 'Studio', exact: true, pressed: true }).waitFor();
    }

    // Another settings screen covers the unsaved one until the session ends.
    await button(page, 'Account').click();
    await button(page, 'Sign out').click();
    await question(page).getByRole('button', { name: 'Cancel' }).click();
    // Leaves the account screen, which has no changes of its own, and so uncovers the editor
    // without a question.
    await goBack(page);
    expect(await text.inputValue()).toBe('Half a thought');
    await chat(page, 'Otto').click();
    // Once the changes are given up, the click that led to the question has to take effect and
    // open Otto's chat.
    await question(page).getByRole('button', { name: "Don't save" }).click();
    await page.getByRole('textbox', { name: 'Message Otto' }).waitFor();
    await text.waitFor({ state: 'detached' });
  }),
);
