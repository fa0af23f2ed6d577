import { randomUUID } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { somebodySpeaking } from '@wemblix/local-server';
import { type Browser, chromium } from 'playwright-core';

/** Pages as on a phone. */
export const PHONE = {
  viewport: { width: 412, height: 915 },
  deviceScaleFactor: 2,
  hasTouch: true,
};

export async function launchBrowser(): Promise<Browser> {
  const microphone = join(tmpdir(), `wemblix-microphone-${randomUUID()}.wav`);
  writeFileSync(microphone, somebodySpeaking());
  const browser = await chromium.launch({
    executablePath: process.env.WEMBLIX_CHROMIUM ?? '/usr/bin/chromium',
    args: [
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      // Somebody speaks into the microphone, which asks nobody.
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-audio-capture=${microphone}`,
    ],
  });
  browser.on('disconnected', () => rmSync(microphone, { force: true }));
  return browser;
}
