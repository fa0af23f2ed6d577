/** Keeps the screen on until the returned function is called. Errors are ignored. */
export function keepScreenAwake(tag: string): () => void {
  const module = import('expo-keep-awake');
  const awake = module.then(({ activateKeepAwakeAsync }) => activateKeepAwakeAsync(tag));
  awake.catch(() => {});
  return () => {
    awake
      .then(async () => (await module).deactivateKeepAwake(tag))
      // It was never activated, or the browser has already released it.
      .catch(() => {});
  };
}
