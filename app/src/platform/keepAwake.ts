/** Keeps the screen on until the returned function is called. Where the device refuses, it may go off. */
export function keepScreenAwake(tag: string): () => void {
  const module = import('expo-keep-awake');
  const awake = module.then(({ activateKeepAwakeAsync }) => activateKeepAwakeAsync(tag));
  awake.catch(() => {});
  return () => {
    awake
      .then(async () => (await module).deactivateKeepAwake(tag))
      // It was never on, or the browser let it go by itself.
      .catch(() => {});
  };
}
