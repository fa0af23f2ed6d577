/*
 * Walks through the integration, plugin and skill screens in a browser while a local server
 * answers, then compares the server's `world` with what the page showed. The tests start at the
 * inbox and jump to a screen by address. Where a service asks for consent, `signInBy` answers on
 * the second page and returns to the first. Failures and held responses are set up before the step
 * that should meet them, so the order of these calls matters.
 */
import type { Page } from 'playwright-core';
import { button, createStories, openInbox } from './story';

const story = createStories();

const goTo = (page: Page, screen: string) => page.goto(new URL(screen, page.url()).href);

/** Presses a button that opens a consent page in the browser, and answers there. */
async function signInBy(page: Page, name: string, answer: 'Allow' | 'Refuse') {
  // Starts listening before the click, because a page that opens at once would otherwise be
  // missed.
  const opened = page.context().waitForEvent('page');
  await button(page, name).click();
  const signIn = await opened;
  await button(signIn, answer).click();
  // Closing the page right after the click could abort the request that carries the answer.
  await signIn.getByText('Done.').waitFor();
  await signIn.close();
  // A headless browser doesn't fire this event when the app becomes visible again.
  await page.evaluate("document.dispatchEvent(new Event('visibilitychange'))");
}

test(
  'connects one app, denies another, and shows both offline',
  story(async ({ page, server }) => {
    await openInbox(page);
    await goTo(page, '/account');
    await button(page, 'Integrations').click();
    await signInBy(page, 'Add Slack', 'Refuse');
    await button(page, 'Add Slack').waitFor();
    await signInBy(page, 'Add Gmail', 'Allow');
    await button(page, 'Add Gmail').waitFor({ state: 'detached' });

    await button(page, 'Added').first().click();
    const label = page.getByLabel('Account label');
    await label.fill('Private mail');
    await button(page, 'Back').last().click();
    await button(page, 'Added').first().click();
    await button(page, 'Remove Private mail').waitFor();

    // Without the server, reopening the screens must still show the account under its new label,
    // next to the error message.
    await server.leave();
    await button(page, 'Back').last().click();
    await page.goBack();
    await button(page, 'Integrations').click();
    await page.getByText('Could not reach the server').last().waitFor();
    await button(page, 'Added').first().click();
    await button(page, 'Remove Private mail').waitFor();
    await server.comeBack();
    await button(page, 'Remove Private mail').click();
    await button(page, 'Remove Private mail').waitFor({ state: 'detached' });
    // The array must match in length too. This proves that Gmail was removed and that the refused
    // Slack never became connected.
    const connected = server.world.connections
      .list()
      .filter(({ status }) => status === 'connected');
    expect(connected).toMatchObject([{ displayName: 'Calendar' }]);
  }),
);

test(
  'an MCP server for one bot is added once despite a lost response, and signed in to',
  story(async ({ page, server }) => {
    await openInbox(page);
    await goTo(page, '/integrations?botId=bot-otto&addMcp=1');
    await page.getByLabel('Display name').fill('Archive');
    await page
      .getByLabel('https://mcp.example.com/mcp')
      .fill('https://archive.private.example/mcp');
    await button(page, 'Authentication').click();
    await page.getByRole('menuitemradio', { name: 'OAuth' }).click();
    // Both failures are set before the first press. The alert marks the end of that attempt, and
    // the second press must finish the job without creating another server.
    server.failNext('mcp/servers/create', 'cutAfter');
    server.failNext('mcp/servers/agents', { status: 400 });
    await button(page, 'Verify and add').click();
    await page.getByRole('alert').waitFor();
    await signInBy(page, 'Verify and add', 'Allow');
    await page.getByText('OAuth connected').waitFor();

    const added = server.world.botContext.servers.filter(({ name }) => name === 'Archive');
    expect(added).toEqual([expect.objectContaining({ allBots: false })]);
    // `added[0]` exists here, since the previous check fails on an empty list.
    expect(server.world.botContext.assignments).toContainEqual(
      expect.objectContaining({ botId: 'bot-otto', serverId: added[0]!.id }),
    );
  }),
);

test(
  'installs parts of a plugin from a repository, and creates a skill',
  story(async ({ page, server }) => {
    await openInbox(page);
    await goTo(page, '/integrations');
    await button(page, 'Add custom').click();
    await page.getByRole('menuitem', { name: 'From GitHub' }).click();
    await page.getByLabel('Plugin GitHub URL').fill('https://github.com/ada/garden/');
    await button(page, 'Preview').click();
    await button(page, 'Connect').click();
    await button(page, 'Add skills').click();
    await button(page, 'Remove skills').click();
    await button(page, 'Remove').last().click();
    // The button returns once the skills are removed. Reading the installs earlier could still
    // find the old parts.
    await button(page, 'Add skills').waitFor();
    const installs = [...server.world.plugins.installs.values()];
    expect(installs.map(({ config }) => config.parts)).toEqual([['connector']]);

    await goTo(page, '/skills');
    await button(page, /^New skill/).click();
    const document = page.getByLabel('SKILL.md');
    await document.fill('Plan the week');
    await button(page, 'Save').click();
    await page.getByText('SKILL.md needs a name and a description').waitFor();
    await document.fill('---\nname: rota\ndescription: Plans the week\n---\n');
    await button(page, 'Save').click();
    // `exact` compares the whole text of an element, so `description: Plans the week` in the
    // editor can't match.
    await page.getByText('Plans the week', { exact: true }).waitFor();
    expect(server.world.skills.list().filter(({ name }) => name === 'rota')).toHaveLength(1);
  }),
);

test(
  'connects an app without the marketplace, and reloads a changed plugin',
  story(async ({ page, server }) => {
    const { plugins } = server.world;
    // Takes the address parameters from the server's own entry, so a screen can open without the
    // catalog. Values in `app` override those of the entry.
    const open = async (name: string, app = {}) => {
      const { source, installedSource } = plugins.entries.find((entry) => entry.name === name)!;
      const params = new URLSearchParams({ source, installedSource, name, ...app });
      await goTo(page, `/plugin?${params}`);
      return source;
    };
    await openInbox(page);
    server.failNext('marketplace/catalog', { status: 500 });
    await open('gmail', { managedConnectorId: 'composio', managedSlug: 'gmail' });
    await button(page, 'Retry').waitFor();
    // `isDisabled` doesn't wait, so "Retry" must be visible first. Later, the click in `signInBy`
    // waits until "Connect" is enabled.
    expect(await button(page, 'Connect').isDisabled()).toBe(true);
    await button(page, 'Retry').click();
    await signInBy(page, 'Connect', 'Allow');
    await button(page, 'Added').waitFor();
    expect(plugins.installs.size).toBe(0);

    // The plugin must open without waiting for this response.
    const answer = server.hold('marketplace/catalog');
    const source = await open('brew');
    await page.getByText('https://brew.example/mcp').waitFor();
    // Differs from the digest of the preview that the page has already shown. The first "Connect"
    // must therefore report the change, and the second one installs the plugin.
    const digest = `sha256:${'1'.repeat(64)}`;
    plugins.previews.set(source, { ...plugins.previews.get(source)!, digest });
    await button(page, 'Connect').click();
    await page.getByText('The plugin has changed. Look at it again.').waitFor();
    await button(page, 'Connect').click();
    await button(page, 'Remove').waitFor();
    answer();
  }),
);
