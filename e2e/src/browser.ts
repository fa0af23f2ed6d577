import { randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { somebodySpeaking } from '@wemblix/local-server';
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
} from 'playwright-core';

/** Emulates a phone. */
export const PHONE = {
  viewport: { width: 412, height: 915 },
  deviceScaleFactor: 2,
  hasTouch: true,
};

const executablePath = process.env.WEMBLIX_CHROMIUM ?? '/usr/bin/chromium';
const quiet = ['--disable-background-networking', '--disable-component-update', '--disable-sync'];

export async function launchBrowser(): Promise<Browser> {
  const microphone = join(tmpdir(), `wemblix-microphone-${randomUUID()}.wav`);
  writeFileSync(microphone, somebodySpeaking());
  const browser = await chromium.launch({
    executablePath,
    args: [
      ...quiet,
      // Simulates a microphone with recorded speech, and grants access to it.
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-audio-capture=${microphone}`,
    ],
  });
  browser.on('disconnected', () => rmSync(microphone, { force: true }));
  return browser;
}

/**
 * Opens a browser with its own profile, which follows link hints. Debian's Chromium disables them
 * by default, and contexts of `newContext` always do.
 */
export async function openProfileWithLinkHints(
  options: BrowserContextOptions,
): Promise<BrowserContext> {
  const folder = mkdtempSync(join(tmpdir(), 'wemblix-profile-'));
  mkdirSync(join(folder, 'Default'));
  const preferences = { net: { network_prediction_options: 0 } };
  writeFileSync(join(folder, 'Default/Preferences'), JSON.stringify(preferences));
  const context = await chromium.launchPersistentContext(folder, {
    ...options,
    executablePath,
    args: quiet,
  });
  // The browser writes files until its process ends, which is after this event.
  const removal = { recursive: true, force: true, maxRetries: 20 };
  context.on('close', () => void rm(folder, removal).catch(() => {}));
  return context;
}
