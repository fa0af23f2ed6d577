// One device, many starts of the app. Each start loads the session's modules anew over the same
// records, and may find a device that stops or refuses at a given write.

/** The secure store of a device, by the names of its records. */
export type Records = Map<string, string>;

/** What the device does to a change of a record, by its place among all changes of this start. */
export type Faults = (place: number) => 'refuse' | 'stop' | undefined;

const load = () => ({
  ...(require('../changeServer') as typeof import('../changeServer')),
  ...(require('../fileNamespace') as typeof import('../fileNamespace')),
  ...(require('../requestScope') as typeof import('../requestScope')),
  ...(require('../serverAddress') as typeof import('../serverAddress')),
  ...(require('../serverHeaders') as typeof import('../serverHeaders')),
  ...(require('../sessionHooks') as typeof import('../sessionHooks')),
  ...(require('../sessionToken') as typeof import('../sessionToken')),
  ...(require('../spaceSelection') as typeof import('../spaceSelection')),
});

export type App = ReturnType<typeof load> & {
  /** Does something in the app; false when the app was stopped before it was done. */
  run(task: (app: App) => Promise<unknown>): Promise<boolean>;
  /** How often it has changed a record, or tried to. */
  writes(): number;
};

/** Big modules that remember nothing: every start shares them. */
const SHARED = [
  'expo',
  '@wemblix/client/server',
  '@wemblix/client/state',
  '@wemblix/i18n',
  '@wemblix/schema/server',
];

/** Starts the app on a device. `onWrite` is called before every change of a record. */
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
  const access = <Value>(use: () => Value): Promise<Value> =>
    isStopped ? new Promise(() => {}) : Promise.resolve().then(use);
  const change = (apply: () => unknown): Promise<void> => {
    if (!isStopped) onWrite(app);
    const fault = faults(writes++);
    if (fault === 'stop') {
      isStopped = true;
      stop();
    }
    return access(() => {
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
