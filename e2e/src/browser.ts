import { type Browser, chromium } from 'playwright-core';

/** Pages as on a phone. */
export const PHONE = {
  viewport: { width: 412, height: 915 },
  deviceScaleFactor: 2,
  hasTouch: true,
};

export const launchBrowser = (): Promise<Browser> =>
  chromium.launch({
    executablePath: process.env.WEMBLIX_CHROMIUM ?? '/usr/bin/chromium',
    args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
  });
