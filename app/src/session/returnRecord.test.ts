/*
 * Starts several apps over one shared `Map`, as successive processes on one device would, and
 * checks which saved entries a later start can still load. Entries are saved by one app, changed
 * or expired by a second and read by a third. The last two tests make reads slow or make them
 * fail, to check that an update never writes back a stale or incomplete record.
 */
import { startApp } from './testing/appStarts';

const anApp = async (disk: Map<string, string>) => {
  const app = startApp(disk);
  await app.loadApiBase();
  return { ...app, mail: app.returnRecord<string>('mail'), text: app.returnRecord('text') };
};
type App = Awaited<ReturnType<typeof anApp>>;

// The last row moves the clock by 6e5 ms, which is the default of 10 minutes times 60,000.
// `isRecent` uses a strict comparison, so an entry of exactly that age has already expired.
test.each<[string, (app: App) => unknown, unknown]>([
  ['nothing', () => {}, 'ada@example.com'],
  ['a new token', (app) => app.rotateSessionTokenIfCurrent(0, 'old', 'new'), 'ada@example.com'],
  ['an end of another flow', (app) => app.text.forget(), 'ada@example.com'],
  ['its end', (app) => app.mail.forget(), undefined],
  ['a sign-out', (app) => app.clearSessionToken(), undefined],
  ['a sign-in', (app) => app.saveSessionToken('new'), undefined],
  ['another server', (app) => app.saveApiBase('https://b.example'), undefined],
  ['ten minutes', () => void jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 6e5), undefined],
])('what a new process finds after %s', async (_, act, expected) => {
  const disk = new Map([['wemblet.session_token', 'old']]);
  const app = await anApp(disk);
  await Promise.all([app.mail.save('ada@example.com'), app.text.save('Hello')]);
  await act(await anApp(disk));
  expect(await (await anApp(disk)).mail.load()).toBe(expected);
  jest.restoreAllMocks();
});

test('a flow that ends during a sign-out keeps nothing of the user', async () => {
  const disk = new Map([['wemblet.session_token', 'old']]);
  const last = await anApp(disk);
  await Promise.all([last.mail.save('ada@example.com'), last.text.save('Hello')]);
  const app = await anApp(disk);
  // Key stores are slow.
  disk.get = (async (name: string) => {
    await new Promise((resolve) => setTimeout(resolve, 20));
    return Map.prototype.get.call(disk, name);
  }) as never;
  // The sign-out and `forget` use separate queues. `forget` must wait for `sessionReady` before it
  // reads; otherwise it could read both entries, and write the remaining mail address back after
  // the sign-out had deleted the record.
  await Promise.all([app.clearSessionToken(), app.text.forget()]);
  expect(await (await anApp(disk)).mail.load()).toBeUndefined();
});

test('a flow that is saved while the device can’t be read deletes no other', async () => {
  const disk = new Map<string, string>();
  await (await anApp(disk)).text.save('Hello');
  const app = await anApp(disk);
  disk.get = () => {
    throw new Error('locked');
  };
  // `save` resolves although the read throws, because `replace` catches the rejection. It must not
  // write then: a record with the mail entry alone would replace the saved text.
  await app.mail.save('ada@example.com');
  disk.get = Map.prototype.get;
  expect(await (await anApp(disk)).text.load()).toBe('Hello');
});
