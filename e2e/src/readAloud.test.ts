/*
 * Checks which texts the app asks the server to speak, without listening to any sound. The server
 * records its requests; spoken takes the texts from those for `speak`, and speaks waits for them
 * and compares the complete list, so order and repetitions matter. One test starts the reading by
 * hand, the other through the bot's `autoSpeak`.
 */
import type { LocalServer } from '@wemblix/local-server';
import { button, chat, createStories, openInbox } from './story';

const story = createStories();

/** Texts that the server was requested to speak, in order. */
const spoken = ({ requests }: LocalServer) =>
  requests.filter(({ path }) => path === 'speak').map(({ body }) => JSON.parse(body).text);
async function speaks(server: LocalServer, texts: string[]) {
  const end = Date.now() + 15_000;
  // Gives up after 15 seconds, so that the comparison below can show which texts are missing.
  while (spoken(server).length < texts.length && Date.now() < end)
    await new Promise((resolve) => setTimeout(resolve, 50));
  expect(spoken(server)).toEqual(texts);
}

test(
  'replies are read aloud from a message on, until stopped',
  story(async ({ page, server }) => {
    await openInbox(page);
    await chat(page, 'Mira').click();
    await page.getByText('How about this one?').click({ delay: 700 });
    await page.getByText('Speak message').click();
    await button(page, 'Pause').click();
    await button(page, 'Play').click();
    await speaks(server, ['How about this one?', 'Yes: Thursday at six, for forty people.']);
    await button(page, 'Stop').click();
    await button(page, 'Stop').waitFor({ state: 'hidden' });
  }),
);

test(
  'automatic reading speaks each new reply once',
  story(async ({ page, server }) => {
    const otto = server.world.bots.get('bot-otto')!;
    // Set before the app opens, so that it loads the bot with this setting.
    server.world.bots.set(otto.id, { ...otto, autoSpeak: true });
    await openInbox(page);
    await chat(page, 'Otto').click();
    // The older messages must be on screen before the new one arrives. They are missing from the
    // expected list, since only new replies are to be spoken.
    await page.getByText('promised to pay on Friday').last().waitFor();
    server.receive(otto.id, {
      role: 'bot',
      blocks: [{ kind: 'text', text: 'Both have **paid**.' }],
    });
    await speaks(server, ['Both have paid.']);
    await page.goBack();
    await chat(page, 'Otto').click();
    await page.getByText('Both have paid.').last().waitFor();
    await speaks(server, ['Both have paid.']);
  }),
);
