import { t } from '@wemblix/i18n';
import { signedInClient } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

/** Goes back by the arrow in the header of the screen on top, and answers what that asks. */
const goBack = (page: Page) =>
  page
    .getByLabel(/\bback$/i)
    .last()
    .click();
async function leave(page: Page, answer: string) {
  await goBack(page);
  const question = page.getByRole('alertdialog', { name: t('Save changes?') });
  await question.getByRole('button', { name: answer, exact: true }).click();
  await question.waitFor({ state: 'detached' });
}

test(
  'the way back asks before it takes changed settings with it',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    await button(page, 'Profile').click();
    await button(page, 'Edit').click();
    const instructions = page.getByRole('textbox', { name: 'Instructions' });
    await button(page, 'Advanced').click();
    await instructions.fill('Count everything.');
    await leave(page, 'Cancel');
    expect(await instructions.inputValue()).toBe('Count everything.');
    await leave(page, "Don't save");

    await button(page, 'Edit').click();
    await button(page, 'Advanced').click();
    await instructions.fill('Count everything twice.');
    server.failNext('bots/update', { status: 400 });
    await leave(page, 'Save');
    await page.getByRole('alert').waitFor();
    await leave(page, 'Save');
    await button(page, 'Edit').waitFor();
    expect(server.world.bots.get('bot-otto')!.instructions).toBe('Count everything twice.');
    await goBack(page);
    await button(page, 'Profile').waitFor();
  }),
);

test(
  'a skill that was changed is kept, unless the session is over',
  story(async ({ page, server }) => {
    await openInbox(page);
    await button(page, 'Account').click();
    await button(page, 'Skills').click();
    const text = page.getByRole('textbox', { name: 'SKILL.md' });
    await button(page, 'New skill').click();
    await text.waitFor();
    // Nobody has written anything yet.
    await goBack(page);
    await button(page, 'New skill').click();
    await text.fill('---\nname: counting\ndescription: Counts.\n---\nCount.');
    await leave(page, 'Save');

    // The editor of a saved skill stays open after its own "Save", not after that of the question.
    await button(page, /^counting/).click();
    await text.fill('---\nname: counting\ndescription: Counts.\n---\nCount twice.');
    await button(page, 'Save').click();
    await button(page, 'Save').and(page.locator(':disabled, [aria-disabled=true]')).waitFor();
    await text.fill('---\nname: counting\ndescription: Counts.\n---\nCount thrice.');
    await leave(page, 'Save');
    await button(page, /^counting/).click();
    await page.getByText('Count thrice.').waitFor();
    await text.fill('Something else');
    server.accounts.endSessions();
    await button(page, 'Save').click();
    await page.getByText(t('Sign in to Wemblix')).waitFor();
  }),
);

test(
  'nothing holds the settings of a bot whose space is gone',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Pixel').click();
    await button(page, 'Profile').click();
    await button(page, 'Edit').click();
    await button(page, 'Advanced').click();
    await page.getByRole('textbox', { name: 'Instructions' }).fill('Draw.');
    const elsewhere = await signedInClient(server);
    await elsewhere.call('spaces/remove', { spaceId: 'space-studio' });
    await page.getByText(t("This page isn't available")).waitFor({ timeout: 25_000 });
    await button(page, 'OK').click();
    await chat(page, 'Otto').waitFor();
  }),
);

test(
  'beside the inbox, another chat asks too',
  story(async ({ page }) => {
    await page.setViewportSize({ width: 1000, height: 800 });
    await openInbox(page);
    const question = page.getByRole('alertdialog', { name: t('Save changes?') });
    const text = page.getByRole('textbox', { name: 'SKILL.md' });
    const inChat = (name: string) => page.getByRole('textbox', { name: `Message ${name}` });
    await button(page, 'Account').click();
    await button(page, 'Skills').click();
    await button(page, 'New skill').click();
    await text.fill('Half a thought');
    await chat(page, 'Otto').click();
    await question.getByRole('button', { name: 'Cancel' }).click();
    expect(await text.inputValue()).toBe('Half a thought');
    await chat(page, 'Otto').click();
    await question.getByRole('button', { name: "Don't save" }).click();
    await inChat('Otto').waitFor();
    await text.waitFor({ state: 'detached' });

    // Whoever opens another screen of the settings comes back to what was written.
    await button(page, 'Account').click();
    await button(page, 'Skills').click();
    await button(page, 'New skill').click();
    await text.fill('Half a thought');
    await button(page, 'Account').click();
    await button(page, 'Sign out').waitFor();
    await goBack(page);
    expect(await text.inputValue()).toBe('Half a thought');
  }),
);
