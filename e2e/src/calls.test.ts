/*
 * Tests voice calls with bots: live, turn-based, incoming, on a phone's own voice, and failing.
 * The server plays the other side: it rings, supplies what the user is heard to say, and can
 * refuse live voice or hold back the start of a call. `respond` answers or declines a ringing call
 * for the tests, and `onCallWith` finds the button that stands for a call in progress, which also
 * leads back to it.
 */
import type { LocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { approve } from './chatting';
import { hears, say, speakAsPhone } from './phoneVoice';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

const onCallWith = (page: Page, name: string) => button(page, `On a call with ${name}`);
/**
 * Connects a voice provider in the server's world. The tests that use it do so before they open
 * the inbox.
 */
const hasVoice = ({ world }: LocalServer) =>
  world.voices.connect({ provider: 'choir', apiKey: 'a key' });

async function respond(page: Page, response: 'Answer' | 'Decline') {
  await button(page, response).waitFor();
  // Taps right after a call has appeared are ignored, since they may be meant for the screen below.
  await page.waitForTimeout(600);
  await button(page, response).click();
}

test(
  'a call continues during navigation, and appears in the chat',
  story(async ({ page, server }) => {
    hasVoice(server);
    server.hears('What is on today?');
    await openInbox(page);
    await chat(page, 'Otto').click();
    // Keeps the call in preparation until the profile is open, so that it has to start while the
    // user is on another screen.
    const prepareCall = server.hold('voice/status');
    await button(page, 'Call').click();
    await button(page, 'Profile').click();
    prepareCall();
    await button(page, 'Transcript').click();
    await page.getByText('What is on today?', { exact: true }).waitFor();
    await page.goBack();
    await page.goBack();
    await chat(page, 'Mira').waitFor();
    await onCallWith(page, 'Otto').click();
    // Each round leaves the call for the settings, receives a message there, and returns. Two
    // rounds are needed to notice pages that pile up.
    for (const news of ['Two meetings', 'And a party']) {
      await button(page, 'Settings').click();
      await page.getByText('Call sounds').last().waitFor();
      server.receive('bot-otto', { role: 'bot', blocks: [{ kind: 'text', text: news }] });
      await onCallWith(page, 'Otto').click();
      await page.getByText(news).last().waitFor();
    }
    // Each page is shown once, and messages of the call are not marked as new.
    expect(await page.getByText('Call sounds').count()).toBe(1);
    expect(await page.getByLabel('New messages').count()).toBe(0);
    await button(page, 'Settings').click();
    await page.getByText('Call sounds').last().waitFor();
    // The second click falls on whatever is beneath the button once the call ends.
    await button(page, 'Hang up').dblclick();
    await button(page, 'Hang up').waitFor({ state: 'hidden' });
    // The second click has not chosen another provider beneath the button.
    await page.getByRole('button', { name: /^Choir/, pressed: true }).waitFor();
    await page.goBack();
    await page.getByText('Voice chat').first().waitFor();
    // The call must have ended on the server too, not just on the screen.
    expect(server.calls.open.size).toBe(0);
  }),
);

test(
  'without live voice, a call is turn-based, and can be transferred to another bot',
  story(async ({ page, server }) => {
    hasVoice(server);
    // Without live voice, the app has to fall back to taking turns.
    server.calls.refuse();
    server.hears('Switch me to Mira');
    await openInbox(page);
    await chat(page, 'Otto').click();
    await button(page, 'Call').click();
    await onCallWith(page, 'Otto').waitFor();
    // The spoken request alone moves the call to Mira; nothing is clicked in between.
    await onCallWith(page, 'Mira').waitFor();
    await button(page, 'Hang up').click();
    await button(page, 'Call').waitFor();
  }),
);

test(
  'incoming calls are declined and answered',
  story(async ({ page, server }) => {
    hasVoice(server);
    await openInbox(page);
    server.ring('bot-otto');
    await respond(page, 'Decline');
    await button(page, 'Decline').waitFor({ state: 'hidden' });
    // Rings again to show that declining one call doesn't block the next.
    server.ring('bot-otto');
    await respond(page, 'Answer');
    await onCallWith(page, 'Otto').waitFor();
    await button(page, 'Hang up').click();
    await button(page, 'Hang up').waitFor({ state: 'hidden' });
  }),
);

const DEVICE_VOICE = { 'wemblet.device-voice': '1' };
/**
 * Lists the texts sent to the chat in the order in which the server received them.
 */
const sentences = ({ requests }: LocalServer) =>
  requests
    .filter(({ path }) => path === 'threads/send')
    .map(({ body }): string => JSON.parse(body).json.text);

test(
  'on a phone, the bot finishes speaking, and is answered by voice or by text',
  story(async ({ page, server }) => {
    // Comes before the app is opened, so that the simulated voice is in place when the app starts.
    await speakAsPhone(page);
    await openInbox(page);
    await chat(page, 'Otto').click();
    await button(page, 'Call').click();
    await hears(page, 'Hello Ada');
    await say(page, 'Write something long');
    // These words must be heard before the user speaks again, since the bot is to finish its long
    // text.
    await hears(page, 'the rest can wait');
    await say(page, 'One more question');
    await hears(page, 'Who is it for?');
    // Answers the bot's question by voice, and reaches the server as an ordinary message, the
    // third in the list below.
    await say(page, 'Ada');
    await hears(page, 'Dear Ada');
    await say(page, 'Please approve it');
    await hears(page, 'I need your OK for this.');
    // The approval is given with a button, so it doesn't appear among the sentences.
    await approve(page, 'Allow once');
    await hears(page, 'It is sent.');
    await say(page, 'Thanks, bye');
    // Nobody hangs up here: saying goodbye must end the call.
    await button(page, 'Hang up').waitFor({ state: 'hidden' });
    expect(sentences(server)).toEqual([
      ...['Write something long', 'One more question', 'Ada', 'Please approve it', 'Thanks, bye'],
    ]);
  }, DEVICE_VOICE),
);

test(
  'a failed call shows the reason',
  story(async ({ page, server }) => {
    await openInbox(page);
    server.failNext('voice/status', { status: 503 });
    server.ring('bot-otto');
    await respond(page, 'Answer');
    await page.getByRole('alertdialog').getByText('Otto').waitFor();
    // Closes the first message, so that the next dialog can belong only to the second call.
    await button(page, 'OK').click();

    // The app notices the lost connection before the server reports that the call was answered.
    await page.route('**/threads/answerCall', async (route) => {
      // The page sees a failed connection first. Then the same request is sent outside the page,
      // where this route doesn't apply, so the server still learns that the call was answered.
      await route.abort();
      await page.request.fetch(route.request());
    });
    server.ring('bot-otto');
    await respond(page, 'Answer');
    await page.getByRole('alertdialog').getByText('Could not reach the server').waitFor();
  }),
);
