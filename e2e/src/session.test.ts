/*
 * Checks what a session leaves behind and what it must not reveal, from signing up to signing out,
 * expiry and lost connections. A new page starts with the form for signing up, so the tests sign
 * in through openInbox or signIn where they need an account. They compare the screen with records
 * from elsewhere: tokensAt reads the session tokens from the server's request log, and storedFiles
 * lists what the app keeps in IndexedDB.
 */
import { DEMO_LOGIN, type LocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { composer, said, say } from './chatting';
import { button, chat, createStories, openInbox, signIn } from './story';

const story = createStories({ wantsReports: true });

const NEWCOMER = { name: 'Grace', email: 'grace@wemblix.example', password: 'a-long-secret' };
const EMPTY_INBOX = 'Tap + to create a bot';

test(
  'signs up, stays signed in after a reload, and creates a first bot',
  story(async ({ page }) => {
    await page.getByLabel('Name').fill(NEWCOMER.name);
    await page.getByLabel('Email').fill(NEWCOMER.email);
    await page.getByLabel('Password', { exact: true }).fill(NEWCOMER.password);
    await button(page, 'Sign up').click();
    await page.getByText('How will you use Wemblix?').waitFor();
    await button(page, 'Continue').click();
    await page.getByText(EMPTY_INBOX).waitFor();
    await page.reload();
    await page.getByText(EMPTY_INBOX).click();
    await page.getByRole('textbox', { name: 'Message New bot' }).waitFor();
  }),
);

/**
 * Turns `Bearer abc` into `abc`. Requests without the header give an empty list, which `flatMap`
 * drops, and the set keeps one entry per token, however many requests used it.
 */
const tokensAt = ({ requests }: LocalServer) =>
  new Set(requests.flatMap(({ headers }) => headers.authorization?.slice('Bearer '.length) ?? []));

test(
  'rejects a wrong password, accepts a code, and exposes neither in logs or crash reports',
  story(async ({ page, server, consoleLines }) => {
    const password = 'guessed-secret';
    await button(page, 'Sign in').click();
    await signIn(page, { ...DEMO_LOGIN, password });
    await page.getByText('Invalid email or password').waitFor();
    // With an empty password, the same button leads to signing in by code.
    await page.getByLabel('Password', { exact: true }).fill('');
    await button(page, 'Continue').click();
    await page.getByLabel('Code').waitFor();
    const code = server.accounts.codes.get(DEMO_LOGIN.email)!;
    await page.getByLabel('Code').fill(code);
    await chat(page, 'Otto').waitFor();

    // Collected only after signing in, so that the token of the new session is included.
    const secrets = [password, code, ...tokensAt(server)];
    // The wait begins before the error is raised and is awaited afterwards; otherwise the report
    // could be sent before anyone looks for it.
    const report = page.waitForRequest(/monitoring\/native/);
    // Puts a real token into an uncaught error, so that the report has something to remove.
    await page.evaluate((token) => {
      const error = new Error(`Refused: {"authorization":"Bearer ${token}"}`);
      dispatchEvent(new ErrorEvent('error', { error, message: error.message }));
    }, tokensAt(server).values().next().value);
    const told = [(await report).postData(), ...consoleLines].join('\n');
    // Without this check, a report that lacks the error altogether would pass as free of secrets.
    expect(told).toContain('Refused');
    expect(secrets.filter((secret) => told.includes(secret))).toEqual([]);
  }),
);

test(
  'switches between servers without sending either the session token of the other',
  story(async ({ page, server, startServer }) => {
    const other = await startServer();
    await openInbox(page);

    // The app is still loaded from the first server; only the server that it talks to changes.
    await page.goto(`${server.address}/server`);
    await page.getByRole('textbox', { name: 'Server' }).fill(other.address);
    await button(page, 'Save').click();
    await signIn(page);
    await chat(page, 'Otto').waitFor();

    await page.goto(`${server.address}/server`);
    await button(page, 'Use default server').click();
    await signIn(page);
    await chat(page, 'Otto').waitFor();

    // The first server was signed in to twice, before and after the visit to the other one, and so
    // has two tokens, against one at the other. A token found at both would have been sent to the
    // wrong server.
    expect(tokensAt(other).size).toBe(1);
    expect(tokensAt(server).size).toBe(2);
    expect([...tokensAt(other)].filter((token) => tokensAt(server).has(token))).toEqual([]);
  }),
);

test(
  'keeps unsent messages of one tab when the user signs out and in again in another',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    // The server refuses only the next attempt, which leaves the message unsent in this tab.
    server.failNext('threads/send', { status: 400 });
    await page.getByRole('textbox', { name: 'Message Otto' }).fill('Not to be lost');
    await button(page, 'Send').click();
    const unsent = page.getByText('Not to be lost').last();
    await unsent.waitFor();

    // Tabs of one context share their stored data, so signing out in this one could also remove
    // the message of the first.
    const other = await page.context().newPage();
    await other.goto(server.address);
    await signIn(other);
    await button(other, 'Account').click();
    await button(other, 'Sign out').click();
    await other.getByText('Sign in to Wemblix').waitFor();
    // After the reload, the message can only come from storage.
    await page.reload();
    await unsent.waitFor();
  }),
);

test(
  'keeps an unsent message as a draft when the session expires',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    const recover = server.failAll('cutBefore');
    await say(page, 'From the tunnel');
    await said(page, 'Not sent. Tap to retry').waitFor();
    // Leaves the app before the server recovers, so that it can't send the message while the old
    // session is still valid. When it is opened again, the session has already ended.
    await page.goto('about:blank');
    server.accounts.endSessions();
    recover();
    await page.goto(server.address);
    await signIn(page);
    await chat(page, 'Otto').click();
    expect(await composer(page).inputValue()).toBe('From the tunnel');
  }),
);

/** Names of the files that the app has stored in the browser. */
const storedFiles = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<string[]>((resolve) => {
        // Without a version number, the database is opened as the app has created it, with no
        // upgrade.
        const opening = indexedDB.open('wemblix-files');
        opening.onsuccess = () => {
          // Reads only the keys, which are the names, and not the stored contents.
          const reading = opening.result.transaction('files').objectStore('files').getAllKeys();
          reading.onsuccess = () => resolve(reading.result.map(String));
        };
      }),
  );

test(
  'signing out deletes saved chats and images',
  story(async ({ page }) => {
    await openInbox(page);
    await chat(page, 'Mira').click();
    const hasPicture = async () => (await storedFiles(page)).some((name) => name.endsWith('.png'));
    // Files are stored some time after the chat has opened. Signing out earlier would leave
    // nothing to delete, and the check at the end would prove little.
    while (!(await hasPicture())) await page.waitForTimeout(100);
    await page.goto(new URL('/', page.url()).href);
    await button(page, 'Account').click();
    await button(page, 'Sign out').click();
    await page.getByText('Sign in to Wemblix').waitFor();
    expect((await storedFiles(page)).filter((name) => /bot-mira/.test(name))).toEqual([]);
  }),
);

test(
  'reports that the server is unreachable, and reconnects automatically',
  story(async ({ page, server }) => {
    await openInbox(page);
    await server.leave();
    // The chat is opened only after the server has gone, so its messages have to be loaded once it
    // is back, without another click.
    await chat(page, 'Otto').click();
    await page.getByText('Could not reach the server').waitFor();
    await server.comeBack();
    await page.getByText('Are all invoices of September paid?').waitFor();
    await page.getByText('Could not reach the server').waitFor({ state: 'hidden' });
  }),
);

test(
  'a form shows that saving failed until the server is reachable again',
  story(async ({ page, server }) => {
    await openInbox(page);
    await button(page, 'Account').click();
    await button(page, 'Change password').click();
    await page.getByLabel('Current password').fill('wrong');
    await page.getByLabel('New password').fill('another-secret');
    await page.getByLabel('Confirm password').fill('another-secret');
    await server.leave();
    // The button that opened the form has the same name, so `last` picks the one that submits it.
    await button(page, 'Change password').last().click();
    await page.getByText('Could not reach the server').waitFor();
    await server.comeBack();
    await page.getByText('Could not reach the server').waitFor({ state: 'hidden' });
    // The current password is wrong on purpose: the answer `Invalid password` shows that this
    // attempt has reached the server.
    await button(page, 'Change password').last().click();
    await page.getByText('Invalid password').waitFor();
  }),
);
