/*
 * Checks that invalid records in a server reply can't hide the valid ones beside them. A route
 * handler passes matching replies through withOddRecords, which walks the JSON and puts broken
 * copies in front of lists of records. The test then visits one screen after another and waits for
 * a text from a known valid record.
 */
import type { Page } from 'playwright-core';
import { createStories, openInbox } from './story';

const story = createStories();

type Fields = Record<string, unknown>;
const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * Prepends invalid copies of the first record to each list: with a missing field or an unknown
 * value.
 */
function withOddRecords(reply: unknown): unknown {
  if (isRecord(reply))
    return Object.fromEntries(
      Object.entries(reply).map(([field, value]) => [field, withOddRecords(value)]),
    );
  if (!Array.isArray(reply)) return reply;
  const [first] = reply;
  if (!isRecord(first)) return reply;
  // A first record `{ id: 'a', size: 2 }` yields five copies: three with a changed id, since that
  // is a string, and two with a changed size, both with the id `odd-size`. `undefined` turns into
  // a missing field, because JSON leaves such keys out.
  const odd = Object.keys(first).flatMap((field) => {
    const copy = { ...first, ...('id' in first && { id: `odd-${field}` }) };
    return [
      { ...copy, [field]: undefined },
      { ...copy, [field]: null },
      ...(typeof first[field] === 'string' ? [{ ...copy, [field]: 'not yet known' }] : []),
    ];
  });
  return [...odd, ...reply.map(withOddRecords)];
}

/**
 * Requests whose URL ends in `me` or `spaces/list`, those under `threads/`, and those with
 * `subscribe` in the rest of the path keep their replies.
 */
const sendOddRecords = (page: Page) =>
  page.route(/\/rpc\/(?!me$|threads\/|spaces\/list$|.*subscribe)/, async (route) => {
    const response = await route.fetch();
    const { json } = await response.json();
    await route.fulfill({ response, json: { json: response.ok() ? withOddRecords(json) : json } });
  });

test(
  "invalid records don't break the list that contains them",
  story(async ({ page, server }) => {
    await openInbox(page);
    // Starts only now, so that openInbox still works with unaltered replies.
    await sendOddRecords(page);
    // Long lists render only the rows near the screen.
    await page.setViewportSize({ width: 412, height: 9000 });
    for (const [screen, record] of [
      ['approvals', 'casino.example'],
      ['artifacts', 'Harbour.png'],
      ['board', 'Order new chairs'],
      ['integrations', 'Google Calendar'],
      ['messaging', 'Choir'],
      ['models', 'Medium 1'],
      ['new-group', 'Juno'],
      ['new-space', 'Accounting'],
      ['operator', 'Garden Club'],
      ['pages?botId=bot-mira', 'Packing list'],
      ['routines?botId=bot-otto', 'Unpaid bills'],
      ['skills', 'newsletter'],
      ['team-conversation?conversationId=conversation-events', 'Ticket sales'],
      ['vault', 'Home'],
      ['voice', 'Fish Audio'],
    ]) {
      await page.goto(`${server.address}/${screen}`);
      await page.getByText(record!, { exact: true }).last().waitFor();
    }
  }),
);
