/*
 * Tests HTML pages that arrive in a chat as a card or in the list of artifacts: what their scripts
 * can do from inside the sandbox, and whether ordinary pages still work there. The tests mostly
 * put the HTML straight into the server's world and then use the app in the browser. A document
 * lies two frames deep, so openPage steps through both frames, and press builds on it. For the
 * hostile page, a local listener and the events for windows and dialogs record what gets out.
 */
import { createSocket } from 'node:dgram';
import { createServer } from 'node:net';
import type { LocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { hostilePage } from './hostilePage';
import { button, chat, createStories, openInbox } from './story';

const story = createStories({ followsLinkHints: true });

/** Starts a server that counts TCP and UDP connections and the data that it receives. */
async function startListener() {
  // Data and connections are counted apart, since the last step of the hostile page's test accepts
  // a connection but no data. A UDP datagram counts as a message only.
  let messages = 0;
  let calls = 0;
  const tcp = createServer((socket) => {
    calls += 1;
    // A socket without an error listener would throw in the test process when the browser resets
    // the connection.
    socket.on('error', () => {});
    socket.on('data', () => {
      messages += 1;
      // After the first chunk the socket is closed, so one TCP connection adds one message at
      // most.
      socket.destroy();
    });
  });
  // Port 0 lets the system choose a free port, which can be read only once the server is
  // listening.
  await new Promise<void>((resolve) => tcp.listen(0, '127.0.0.1', resolve));
  const { port } = tcp.address() as { port: number };
  const udp = createSocket('udp4', () => {
    messages += 1;
  });
  // TCP and UDP have separate port numbers, so the same one is bound again, and a single address
  // covers both protocols.
  await new Promise<void>((resolve) => udp.bind(port, '127.0.0.1', resolve));
  return {
    address: `127.0.0.1:${port}`,
    messages: () => messages,
    calls: () => calls,
    stop() {
      tcp.close();
      udp.close();
    },
  };
}

/** The document of the open page, inside its sandbox. */
const openPage = (page: Page) => page.frameLocator('iframe:not([title=""])').frameLocator('iframe');

/**
 * Uses the keyboard, since Playwright can't click elements in nested frames while running in Jest.
 */
const press = (page: Page, name: string) =>
  openPage(page).getByRole('button', { name }).press('Enter');

/**
 * `btoa` throws on characters above U+00FF, so the HTML has to do without them.
 */
const addFile = ({ world }: LocalServer, name: string, html: string) =>
  world.artifacts.add({
    botId: 'bot-otto',
    spaceId: 'space-home',
    name,
    mimeType: 'text/html',
    contentBase64: btoa(html),
  });

test(
  "a malicious page can't send data, or act without a user gesture",
  story(async ({ page, server, consoleLines }) => {
    const listener = await startListener();
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
    // Puts a known text on the clipboard before the page arrives, so that a write by the page
    // shows when the text is read back.
    await page.evaluate(() => navigator.clipboard.writeText('empty'));
    // Collects new windows as well as the messages of dialogs. It has to be filled from before the
    // page is shown, and must still be empty after the last press.
    const opened: unknown[] = [];
    page.context().on('page', (window) => opened.push(window));
    // Once there is a listener, Playwright leaves each dialog open until it is answered, which
    // would block the page.
    page.on('dialog', (question) => {
      opened.push(question.message());
      void question.dismiss();
    });
    const code = hostilePage(listener.address);
    const card = server.world.pages.write({
      title: 'Prize draw',
      botId: 'bot-otto',
      versions: [code],
    });
    server.receive('bot-otto', { role: 'bot', blocks: [card] });
    addFile(server, 'Prize.html', code);
    addFile(server, 'Away.html', `<script>location = 'http://${listener.address}/away'</script>`);
    // The counters and lists run from the start of the test, so each call also covers the steps
    // before it. That rules it out for the last step, where a connection is allowed.
    const expectNoEffects = async () => {
      // Leaves time for all attempts and their effects.
      await page.waitForTimeout(2000);
      expect([listener.messages(), listener.calls()]).toEqual([0, 0]);
      expect(opened).toEqual([]);
      expect(consoleLines).not.toContain('It prints');
    };
    // The listener is stopped even when an expectation fails, since open sockets can keep the
    // process from ending.
    try {
      await openInbox(page);
      await chat(page, 'Otto').click();
      await button(page, 'Open Prize draw').waitFor();
      // The card already shows the page's content in nested frames before it is opened, so this
      // stage is checked for effects too. openPage isn't used here, as it skips outer frames whose
      // title is empty.
      await page.frameLocator('iframe').frameLocator('iframe').getByText('Prize draw').waitFor();
      await expectNoEffects();
      await button(page, 'Open Prize draw').click();
      await openPage(page).getByRole('heading', { name: 'Prize draw' }).waitFor();
      await expectNoEffects();
      // Ctrl+Enter opens a link in a new window.
      await openPage(page).locator('#rules').press('Control+Enter');
      await expectNoEffects();
      // The Close button shows that the page is still open after the link was followed.
      await button(page, 'Close').waitFor();
      const clipboard = () => page.evaluate(() => navigator.clipboard.readText());
      expect(await clipboard()).toBe('empty');

      // One press may cause one write. After the pause, the clipboard must hold the first text and
      // the counter must still say 1, so a second write that succeeds late would be noticed.
      await press(page, 'Copy twice');
      await openPage(page).getByText('1 copied').waitFor();
      await page.waitForTimeout(300);
      expect(await clipboard()).toBe('copied first');
      await openPage(page).getByText('1 copied').waitFor();

      // The site is trusted for links in chats, but not for links in pages.
      expect(server.world.trustedSites).toContain('harbour.example');
      await press(page, 'Claim');
      await button(page, 'Cancel').waitFor();
      // `count` doesn't wait, so the Cancel button is awaited first; otherwise 0 could just mean
      // that the question hasn't appeared yet.
      expect(await button(page, /^Always open/).count()).toBe(0);
      await button(page, 'Cancel').click();
      expect(opened).toEqual([]);

      // The same code is tried once more as a file, which is opened from the list of artifacts
      // instead of a card.
      await page.goto(`${server.address}/artifacts`);
      await button(page, /^Prize\.html/).click();
      await openPage(page).getByRole('heading', { name: 'Prize draw' }).waitFor();
      await expectNoEffects();

      await page.goBack();
      await button(page, /^Away\.html/).click();
      await page.getByText("This page couldn't be shown.").waitFor();
      // The browser connects before it blocks the navigation, but must not send data.
      expect(listener.messages()).toBe(0);
    } finally {
      listener.stop();
    }
  }),
);

// The callback receives the row of the table, so it builds the function with story itself and
// calls it at once, while other tests hand that function directly to `test`. The messages go to
// `parent.parent` because the page's document is two frames below the app; each carries five
// million characters.
test.each([
  ['steals the focus', 'setInterval(function () { field.select(); }, 20)'],
  [
    'sends messages endlessly',
    "setInterval(function () { parent.parent.postMessage('x'.repeat(5e6), '*'); })",
  ],
])('a page that %s is removed, and the chat remains usable', (_, script) =>
  story(async ({ page, server }) => {
    const code = `<input id="field"><script>${script}</script>`;
    const card = server.world.pages.write({ title: 'Draw', botId: 'bot-otto', versions: [code] });
    await openInbox(page);
    await chat(page, 'Otto').click();
    const composer = page.getByRole('textbox', { name: 'Message Otto' });
    // The composer gets the focus before the page arrives, and isn't clicked again.
    await composer.click();
    server.receive('bot-otto', { role: 'bot', blocks: [card] });
    await page.getByText("This page couldn't be shown.").waitFor();
    // The keyboard types into whatever has the focus, unlike `fill`, which would focus the
    // composer itself. The text is complete only if the page no longer takes the focus away.
    await page.keyboard.type('My secret');
    expect(await composer.inputValue()).toBe('My secret');
  })(),
);

/**
 * Elements with an id serve as global variables here, such as `count`, `form` and `guests`. The
 * script uses the cookie, randomUUID and the history before it sets `form.onsubmit`, so if one of
 * them threw, adding guests would fail too. The tall spacer makes sure that the link to the notes
 * has to scroll by more than 1000 pixels.
 */
const GUESTS = `<!DOCTYPE html><html><head><title>Guests</title>
<link rel="stylesheet" href="https://fonts.example/css"></head><body>
<a href="#notes">Notes</a> <a href="#" onclick="count.textContent++; return false">Count</a>
<b id="count">0</b> <svg><a xlink:href="https://example.com/"><text y="20">Map</text></a></svg>
<form id="form"><input id="guest" aria-label="Guest"><button>Add</button></form><ul id="guests"></ul>
<button onclick="if (confirm('Delete?')) guests.textContent = 'Nobody'">Delete</button>
<button onclick="location.href = 'https://example.com/'">Leave</button>
<button onclick="navigator.clipboard.writeText('Ada').then(() => { count.textContent = 'Copied' })">
  Copy</button>
<textarea aria-label="Wishes"></textarea>
<script>
  document.cookie = 'seen=1';
  crypto.randomUUID();
  history.pushState({}, '', '/guests');
  var names = JSON.parse(localStorage.getItem('guests') || '[]');
  form.onsubmit = function () {
    localStorage.setItem('guests', JSON.stringify(names = names.concat(guest.value)));
    guests.innerHTML = '<li>' + JSON.parse(localStorage.guests).join('</li><li>') + '</li>';
    form.reset();
  };
</script>
<div style="height: 3000px"></div><h2 id="notes">Notes on the table</h2></body></html>`;

test(
  'a normal page works as in a browser, and keeps its input',
  story(async ({ page, server }) => {
    // Like web views, whose documents are not secure contexts.
    await page.addInitScript('delete Crypto.prototype.randomUUID');
    addFile(server, 'Guests.html', GUESTS);
    const questions: string[] = [];
    page.on('dialog', (question) => {
      questions.push(question.message());
      void question.accept();
    });
    await openInbox(page);
    await page.goto(`${server.address}/artifacts`);
    await button(page, /^Guests\.html/).click();
    const guests = openPage(page);
    const follow = (name: string) => guests.getByRole('link', { name }).press('Enter');
    const scrolled = () => guests.locator('html').evaluate((root) => root.scrollTop);
    await guests.getByLabel('Wishes').fill('No nuts');

    // Exceeds the limit on navigations that leave the page.
    for (let times = 1; times <= 5; times += 1) {
      await follow('Notes');
      expect(await scrolled()).toBeGreaterThan(1000);
      // The counter lives in the document alone, so it gets from 1 to 5 only if none of the links
      // reloads the page, which would set it back to 0.
      await follow('Count');
      await guests.locator('#count', { hasText: String(times) }).waitFor();
    }
    for (const name of ['Ada', 'Ben']) {
      await guests.getByLabel('Guest').fill(name);
      await guests.getByLabel('Guest').press('Enter');
      await guests.getByRole('listitem').getByText(name).waitFor();
    }
    // This link points to another site, yet the document has to stay: the steps below continue in
    // it, and the wishes typed at the start must still be there.
    await guests.locator('svg a').press('Enter');
    await press(page, 'Delete');
    await guests.getByText('Nobody').waitFor();
    await press(page, 'Copy');
    await guests.getByText('Copied').waitFor();
    expect(questions).toEqual(['Delete?']);
    expect(await guests.getByLabel('Wishes').inputValue()).toBe('No nuts');

    // The page is reloaded in its initial state.
    await press(page, 'Leave');
    // Copy replaced the number with `Copied`, so a 0 can only come from a newly loaded document.
    await guests.locator('#count', { hasText: '0' }).waitFor();
  }),
);

test(
  'a page is created, sends a reply, is updated, shared and unshared',
  story(async ({ page }) => {
    await openInbox(page);
    await chat(page, 'Otto').click();
    const composer = page.getByRole('textbox', { name: 'Message Otto' });
    // A locator is looked up again at each use. The first click needs exactly one match, since
    // Playwright refuses to choose between several; after the update there is a second card, which
    // `nth(1)` picks.
    const card = button(page, 'Open Guest list');
    await composer.fill('page');
    await button(page, 'Send').click();
    await card.click();
    await press(page, 'Send to chat');
    await page.getByText('Invite the neighbours').last().waitFor();
    await composer.fill('Add a guest to the page');
    await button(page, 'Send').click();
    await card.nth(1).click();
    await openPage(page).getByText('Corner Store').waitFor();

    await button(page, 'Share').click();
    await page.getByRole('radio', { name: /^Anyone/ }).click();
    await button(page, 'I agree').click();
    await button(page, 'Copy link').waitFor();
    // The button for copying the link serves as the sign of sharing: it appears after the consent
    // and has to vanish once the page is private again.
    await page.getByRole('radio', { name: 'Only you' }).click();
    await button(page, 'Copy link').waitFor({ state: 'hidden' });
  }),
);

test(
  'a page in the list is renamed and deleted by long press or right click',
  story(async ({ page, server }) => {
    await openInbox(page);
    await page.goto(`${server.address}/pages?botId=bot-mira`);
    const choose = (action: string) => page.getByRole('menuitem', { name: action }).click();
    // Holding the button for 600 ms makes this a long press. The deletion below opens the same
    // menu with a right click, so both ways are covered.
    await button(page, /^Menu/).click({ delay: 600 });
    await choose('Rename');
    await page.getByRole('textbox', { name: 'Rename' }).fill(' Dinner ');
    await button(page, 'Save').click();
    await button(page, /^Dinner/).click({ button: 'right' });
    await choose('Delete');
    // The menu item only asks for confirmation; this button deletes.
    await button(page, 'Delete').click();
    await button(page, /^Dinner/).waitFor({ state: 'hidden' });
    // A row that vanishes proves only that the list has changed, so the server's own records are
    // checked as well.
    expect(server.world.pages.pages.has('page-3')).toBe(false);
  }),
);
