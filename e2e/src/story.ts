import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  DEMO_LOGIN,
  type LocalServer,
  type LocalServerOptions,
  startLocalServer,
} from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { launchBrowser, PHONE } from './browser';

export interface Scene {
  server: LocalServer;
  page: Page;
  /** What the app has written to the console so far. */
  consoleLines: string[];
}

/**
 * For the stories of one file. Each gets a server of its own, and the app as somebody opens it who has
 * never used it before. An error that nobody caught ends it.
 */
export function createStories(options: LocalServerOptions = {}) {
  let browser: Browser;
  beforeAll(async () => {
    browser = await launchBrowser();
  });
  afterAll(() => browser.close());

  return (tell: (scene: Scene) => Promise<void>) => async () => {
    const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP, ...options });
    const context = await browser.newContext({ ...PHONE, locale: 'en-US' });
    const page = await context.newPage();
    page.setDefaultTimeout(15_000);
    const consoleLines: string[] = [];
    page.on('console', (line) => consoleLines.push(line.text()));
    const crash = new Promise<never>((_, reject) => page.on('pageerror', reject));
    try {
      await page.goto(server.address);
      await Promise.race([tell({ server, page, consoleLines }), crash]);
    } catch (error) {
      const picture = join(tmpdir(), `${expect.getState().currentTestName}.png`);
      await page.screenshot({ path: picture });
      console.error(`The screen at the end: ${picture}`);
      throw error;
    } finally {
      await context.close();
      await server.stop();
    }
  };
}

export const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true });

export async function signIn(page: Page, { email, password } = DEMO_LOGIN) {
  await button(page, 'Sign in').click();
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await button(page, 'Sign in').click();
}
