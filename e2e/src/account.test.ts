/*
 * Plays through the account and its settings in a browser: signing up and deleting the account,
 * changing name, password and language, handling a support ticket, and settings whose responses
 * get lost. The tests act through visible labels and roles, and wait for the resulting text before
 * they go on. Where the screen can't prove enough, they look at the requests that the server has
 * recorded, or sign in again to see which credentials still work.
 */
import { DEMO_LOGIN } from '@wemblix/local-server';
import { button, chat, createStories, openInbox, signIn } from './story';

const story = createStories();

test(
  'a new user completes the survey and deletes the account',
  story(async ({ page, server }) => {
    // The same values are used to sign up, to confirm the deletion, and for the last attempt to
    // sign in, which must fail.
    const newcomer = { name: 'Grace Hopper', email: 'grace@wemblix.example', password: 'secret-1' };
    await page.getByLabel('Name').fill(newcomer.name);
    await page.getByLabel('Email').fill(newcomer.email);
    // Without `exact`, a label matches by substring, so other labels that contain "password" would
    // match too.
    await page.getByLabel('Password', { exact: true }).fill(newcomer.password);
    await button(page, 'Sign up').click();

    await button(page, 'How will you use Wemblix?').click();
    await page.getByText('Work', { exact: true }).click();
    await button(page, 'How big is your team?').click();
    // The label has an en dash, whereas the value sent to the server has a hyphen.
    await page.getByText('11–50').click();
    // The spaces around the text check that it is trimmed: the request below must contain "A
    // friend".
    await page.getByLabel('How did you hear about us?').fill(' A friend ');
    await button(page, 'Continue').click();

    await button(page, 'Account').click();
    await page.getByText(newcomer.name).waitFor();
    // Looks at what was sent, since the screens don't show the answers again. The `!` relies on
    // the survey having been submitted, which the account screen above implies.
    const answers = server.requests.find(({ path }) => path === 'onboarding/signupSurvey')!;
    expect(JSON.parse(answers.body).json).toEqual({
      use: 'work',
      teamSize: '11-50',
      source: 'A friend',
    });

    await button(page, 'Delete account').click();
    // A wrong password must leave both the account and the dialog in place, because the next step
    // fills in the same field again.
    await page.getByLabel('Current password').fill('wrong');
    await button(page, 'Delete').click();
    await page.getByText('Invalid password').waitFor();
    await page.getByLabel('Current password').fill(newcomer.password);
    await button(page, 'Delete').click();
    await page.getByText('Sign up for Wemblix').waitFor();
    // Being signed out doesn't prove that the account is gone. Signing in with the correct
    // password and being rejected does.
    await button(page, 'Sign in').click();
    await signIn(page, newcomer);
    await page.getByText('Invalid email or password').waitFor();
  }),
);

test(
  'changes name, password and language, then signs out',
  story(async ({ page, server }) => {
    const password = 'another-secret';
    await openInbox(page);
    await button(page, 'Account').click();
    await button(page, 'Edit name').click();
    await page.getByLabel('Name', { exact: true }).fill('Ada Lovelace');
    await button(page, 'Save').click();
    await page.getByText('Ada Lovelace').waitFor();

    await button(page, 'Change password').click();
    await page.getByLabel('Current password').fill(DEMO_LOGIN.password);
    await page.getByLabel('New password').fill(password);
    // Differs from the new password by just a trailing space, so the comparison must not trim its
    // input.
    await page.getByLabel('Confirm password').fill(`${password} `);
    // The button that opened the form has the same name as the one that submits it, which comes
    // later in the page.
    await button(page, 'Change password').last().click();
    await page.getByText('Passwords do not match').waitFor();
    await page.getByLabel('Confirm password').fill(password);
    await button(page, 'Change password').last().click();
    // Changing the password creates a new session, with which the data is refetched.
    await button(page, /^Organization/).waitFor();

    await button(page, 'Language').click();
    await button(page, 'Deutsch').click();
    // Waits for the heading in the new language, since the names of the languages themselves stay
    // the same and would prove nothing.
    await page.getByRole('heading', { name: 'Sprache' }).waitFor();
    await button(page, 'English').click();
    await page.getByRole('heading', { name: 'Language' }).waitFor();
    await page.goBack();

    await button(page, 'Sign out').click();
    await page.getByText('Sign in to Wemblix').waitFor();
    // Without a session, the account screen must not open.
    await page.goto(`${server.address}/account`);
    // The later `password` overrides the one of the demo login, so this succeeds only if the
    // server has stored the change.
    await signIn(page, { ...DEMO_LOGIN, password });
    await chat(page, 'Otto').waitFor();
  }),
);

test(
  'an operator changes the status of a support ticket, or cancels',
  story(async ({ page }) => {
    await openInbox(page);
    await button(page, 'Account').click();
    await button(page, 'Super admin').click();
    await button(page, /^Invoices are sent twice/).click();
    // "Back" leaves the menu without a choice. The ticket must still be listed under the same name
    // for the next click to find it.
    await page.getByRole('menuitem', { name: 'Back' }).click();
    await button(page, /^Invoices are sent twice/).click();
    await page.getByRole('menuitem', { name: 'Done' }).click();
    await page.getByText('No supports.').first().waitFor();
    await button(page, 'Show more').click();
    await page.getByText('Quay Street Books', { exact: true }).waitFor();
  }),
);

test(
  'after a lost response, settings show the state of the server',
  story(async ({ page, server }) => {
    // Two failures are queued, so that a repeated request loses its response as well.
    const loseAnswer = (path: string) => server.failNext(path, 'cutAfter', 'cutAfter');
    const goTo = (path: string) => page.goto(new URL(path, server.address).href);
    await openInbox(page);

    await goTo('/ai-data-sharing');
    const voices = page.getByRole('switch', { name: 'Allow Hosted voices on mobile' });
    // Makes sure that the switch starts on. Otherwise the wait for an unchecked switch below would
    // succeed without any change.
    expect(await voices.isChecked()).toBe(true);
    loseAnswer('aiConsent/revoke');
    await button(page, 'Withdraw all permissions').click();
    await button(page, 'Withdraw').click();
    // `and` demands both conditions of one element: this switch, and unchecked.
    await voices.and(page.getByRole('switch', { checked: false })).waitFor();

    await goTo('/approvals');
    loseAnswer('approvalRules/set');
    await button(page, 'gmail').click();
    await page.getByRole('menuitemradio', { name: 'Block' }).click();
    await button(page, 'gmail').getByText('Block').waitFor();

    await goTo('/space?spaceId=space-home');
    // The browser retries lost requests by itself; the app doesn't.
    server.failNext('spaceSettings/setOverride', 'cutAfter', 'cutAfter', 'cutAfter', 'cutAfter');
    await page.getByRole('switch', { name: 'Approvals' }).click();
    await page.getByRole('switch', { name: 'Approvals', checked: true }).waitFor();
    // The change has arrived on the server, so an error message would be misleading. This is
    // checked once, after the switch has shown its new value.
    expect(await page.getByRole('alert').or(page.getByRole('alertdialog')).count()).toBe(0);
  }),
);
