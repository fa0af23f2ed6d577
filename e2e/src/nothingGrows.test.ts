/*
 * Visits the same chats repeatedly and compares memory after a warm-up with memory after more
 * visits. Garbage is collected before both readings, so they show what the page still holds.
 */
import type { CDPSession, Page } from 'playwright-core';
import { button, chat, createStories, goBack, openInbox } from './story';

const story = createStories({ pace: 0 });

const MEASURES = ['Nodes', 'JSEventListeners', 'JSHeapUsedSize'] as const;

/** Memory metrics after garbage collection. */
async function memoryMetrics(devtools: CDPSession) {
  // One collection can release objects that keep others alive, so a single round may not free
  // everything.
  for (let round = 0; round < 3; round += 1) await devtools.send('HeapProfiler.collectGarbage');
  const { metrics } = await devtools.send('Performance.getMetrics');
  return MEASURES.map((name) => metrics.find((metric) => metric.name === name)?.value ?? 0);
}

async function visitChats(page: Page, rounds: number) {
  for (let round = 0; round < rounds; round += 1)
    for (const name of ['Otto', 'Pixel', 'Launch']) {
      await chat(page, name).click();
      await page.getByRole('textbox', { name: /^Message / }).waitFor();
      await goBack(page);
      await button(page, /^Launch\b/).waitFor();
    }
}

test(
  'opening and closing chats of several spaces leaks no memory',
  story(async ({ page }) => {
    await openInbox(page);
    const devtools = await page.context().newCDPSession(page);
    await devtools.send('Performance.enable');
    // Fills caches and loads code on demand, so that this first growth isn't counted.
    await visitChats(page, 4);
    const before = await memoryMetrics(devtools);
    await visitChats(page, 6);
    const after = await memoryMetrics(devtools);
    // From 2,000 nodes, 2,200 give 1.1 and pass, while 2,400 give 1.2 and fail.
    const growth = after.map((value, index) => value / before[index]!);
    for (const ratio of growth) expect(ratio).toBeLessThan(1.15);
  }),
);
