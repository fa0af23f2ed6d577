import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { t } from '@wemblix/i18n';
import {
  DEMO_LOGIN,
  type LocalServer,
  type LocalServerOptions,
  startLocalServer,
} from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { launchBrowser, openProfileWithLinkHints, PHONE } from './browser';

export interface Scene {
  server: LocalServer;
  page: Page;
  /** Console output of the app so far. */
  consoleLines: string[];
  /** Starts another server with its own data. */
  startServer(): Promise<LocalServer>;
}

interface StoryOptions extends LocalServerOptions {
  /** Follows "preconnect" and "dns-prefetch" hints, like the browsers of users. */
  followsLinkHints?: boolean;
}

/**
 * Returns a function that creates browser tests. Each test gets its own server and a newly
 * installed app, and fails on uncaught errors.
 */
export function createStories({ followsLinkHints = false, ...options }: StoryOptions = {}) {
  jest.setTimeout(120_000);
  // Retries once, since the browser can time out on a busy machine.
  jest.retryTimes(1, { logErrorsBeforeRetry: true });
  let browser: Browser;
  beforeAll(async () => {
    browser = await launchBrowser();
  });
  afterAll(() => browser.close());

  /** `choices` are stored preferences, by their storage keys. */
  return (run: (scene: Scene) => Promise<void>, choices: Record<string, string> = {}) =>
    async () => {
      const servers: LocalServer[] = [];
      const startServer = async () => {
        const started = await startLocalServer({ appFolder: process.env.WEMBLIX_APP, ...options });
        servers.push(started);
        return started;
      };
      const server = await startServer();
      const phone = { ...PHONE, locale: 'en-US' };
      const context = await (followsLinkHints
        ? openProfileWithLinkHints(phone)
        : browser.newContext(phone));
      const localStorage = Object.entries(choices).map(([name, value]) => ({ name, value }));
      await context.setStorageState({
        cookies: [],
        origins: [{ origin: server.address, localStorage }],
      });
      const page = await context.newPage();
      page.setDefaultTimeout(25_000);
      const consoleLines: string[] = [];
      page.on('console', (line) => consoleLines.push(line.text()));
      const crash = new Promise<never>((_, reject) => page.on('pageerror', reject));
      try {
        await page.goto(server.address);
        await Promise.race([run({ server, page, consoleLines, startServer }), crash]);
      } catch (error) {
        const picture = join(tmpdir(), `${expect.getState().currentTestName}.png`);
        await page.screenshot({ path: picture });
        console.error(`The screen at the end: ${picture}`);
        throw error;
      } finally {
        await context.close();
        await Promise.all(servers.map(({ stop }) => stop()));
      }
    };
}

export const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true });

/** Fills in and submits the sign-in form. */
export async function signIn(page: Page, { email, password } = DEMO_LOGIN) {
  await page.getByLabel(t('Email')).fill(email);
  await page.getByLabel(t('Password'), { exact: true }).fill(password);
  await button(page, t('Sign in')).click();
}

/** Signs in and waits for the inbox. */
export async function openInbox(page: Page) {
  await button(page, t('Sign in')).click();
  await signIn(page);
  await chat(page, 'Otto').waitFor();
}

/** Presses the back button in the header. */
export const goBack = (page: Page) => page.getByRole('link', { name: /back$/ }).click();

/** A chat in the inbox. */
export const chat = (page: Page, name: string) => button(page, new RegExp(`^${name}\\b`));
