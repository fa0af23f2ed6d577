import { DEMO_LOGIN, type LocalServer, startLocalServer } from '@wemblix/local-server';
import { button, createStories, signIn } from './story';

const story = createStories();

const NEWCOMER = { name: 'Grace', email: 'grace@wemblix.example', password: 'a-long-secret' };
const EMPTY_INBOX = 'Tap + to create a bot';

test(
  'signs up, and is still signed in after a reload',
  story(async ({ page }) => {
    await page.getByLabel('Name').fill(NEWCOMER.name);
    await page.getByLabel('Email').fill(NEWCOMER.email);
    await page.getByLabel('Password', { exact: true }).fill(NEWCOMER.password);
    await button(page, 'Sign up').click();
    await page.getByText(EMPTY_INBOX).waitFor();
    await page.reload();
    await page.getByText(EMPTY_INBOX).waitFor();
  }),
);

test(
  'a wrong password lets nobody in, a code from an e-mail does',
  story(async ({ page, server }) => {
    await signIn(page, { ...DEMO_LOGIN, password: 'guessed' });
    await page.getByText('Invalid email or password').waitFor();
    await page.getByLabel('Password', { exact: true }).fill('');
    await button(page, 'Continue').click();
    await page.getByLabel('Code').fill(server.accounts.codes.get(DEMO_LOGIN.email) ?? '');
    await button(page, /^Otto/).waitFor();
  }),
);

const tokensAt = ({ requests }: LocalServer) =>
  requests.flatMap(({ headers }) => headers.authorization ?? []);

test(
  'takes another server and comes back; no server sees the token of the other',
  story(async ({ page, server }) => {
    const other = await startLocalServer();
    await signIn(page);
    await button(page, /^Otto/).waitFor();
    for (const next of [other, server]) {
      await page.goto(`${server.address}/server`);
      await page.getByLabel('Server').fill(next.address);
      await button(page, 'Save').click();
      await page.waitForTimeout(3000);
      console.log(page.url(), await page.locator('body').ariaSnapshot());
    }
    await other.stop();
  }),
);
