import { type ComponentType, lazy, Suspense } from 'react';

const available = new Map<string, boolean>();

/** Whether this build holds one of Android's Material views. Never in a browser. */
export function isComposeViewAvailable(name: string): boolean {
  let isAvailable = available.get(name);
  if (isAvailable === undefined) {
    isAvailable = isRegistered(name);
    available.set(name, isAvailable);
  }
  return isAvailable;
}

function isRegistered(name: string): boolean {
  try {
    return Boolean(globalThis.expo.getViewConfig('ExpoUI', name));
  } catch {
    return false;
  }
}

/**
 * Draws a control with the Material views that it names, where the build holds them all. They are
 * loaded when they are first drawn; until then, and everywhere else, the plain control stands in.
 */
export function withMaterialViews<Props extends object>(
  views: readonly string[],
  load: () => Promise<ComponentType<Props>>,
  Plain: ComponentType<Props>,
  WhileLoading: ComponentType<Props> = Plain,
): ComponentType<Props> {
  const Material = lazy(async () => ({ default: await load().catch(() => Plain) }));
  return (props) =>
    views.every(isComposeViewAvailable) ? (
      <Suspense fallback={<WhileLoading {...props} />}>
        <Material {...props} />
      </Suspense>
    ) : (
      <Plain {...props} />
    );
}
