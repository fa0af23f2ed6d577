// Simulates several starts of the app on one device. Each start reloads the session modules with
// the same records, and can simulate a crash or an error at a given write.

/** Contents of the secure store by record name. */
export type Records = Map<string, string>;

/** Returns the fault for a write, given its index within this start. */
export type Faults = (index: number) => 'refuse' | 'stop' | undefined;

const load = () => ({
  ...(require('../changeServer') as typeof import('../changeServer')),
  ...(require('../fileNamespace') as typeof import('../fileNamespace')),
  ...(require('../requestScope') as typeof import('../requestScope')),
  ...(require('../returnRecord') as typeof import('../returnRecord')),
  ...(require('../serverAddress') as typeof import('../serverAddress')),
  ...(require('../serverHeaders') as typeof import('../serverHeaders')),
  ...(require('../sessionHooks') as typeof import('../sessionHooks')),
  ...(require('../sessionToken') as typeof import('../sessionToken')),
  ...(require('../spaceSelection') as typeof import('../spaceSelection')),
});

export type App = ReturnType<typeof load> & {
  /** Runs a task. Resolves to false if the app was terminated before the task completed. */
  run(task: (app: App) => Promise<unknown>): Promise<boolean>;
  writes(): number;
};

/** Large stateless modules, shared by all starts to save time. */
const SHARED = [
  'expo',
  '@wemblix/client/server',
  '@wemblix/client/state',
  '@wemblix/i18n',
  '@wemblix/schema/server',
];

/** Starts the app. `onWrite` is called before every write. */
export function startApp(
  records: Records,
  faults: Faults = () => undefined,
  onWrite = (_app: App) => {},
): App {
  let writes = 0;
  let isStopped = false;
  let stop = () => {};
  const stopped = new Promise<false>((resolve) => {
    stop = () => resolve(false);
  });
  const access = <Value>(use: () => Value | Promise<Value>): Promise<Value> =>
    isStopped ? new Promise(() => {}) : Promise.resolve().then(use);
  const change = (apply: () => unknown): Promise<void> => {
    if (!isStopped) onWrite(app);
    const fault = faults(writes++);
    if (fault === 'stop') {
      isStopped = true;
      stop();
    }
    return access(async () => {
      // Slower than a read, so that a missing `await` shows.
      await new Promise(setImmediate);
      if (fault) throw new Error('The device refused');
      apply();
    });
  };

  let app!: App;
  const shared = SHARED.map((name) => [name, jest.requireActual(name)] as const);
  jest.isolateModules(() => {
    for (const [name, module] of shared) jest.doMock(name, () => module);
    jest.doMock('expo-secure-store', () => ({
      getItemAsync: (name: string) => access(() => records.get(name) ?? null),
      setItemAsync: (name: string, value: string) => change(() => records.set(name, value)),
      deleteItemAsync: (name: string) => change(() => records.delete(name)),
    }));
    app = {
      ...load(),
      run: (task) => Promise.race([task(app).then(() => true), stopped]),
      writes: () => writes,
    };
  });
  return app;
}
