import { type ComponentType, lazy, Suspense } from 'react';

const available = new Map<string, boolean>();

/** Whether this build contains the Android Material view. False in browsers. */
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
 * Renders a control with Android's Material views if the build has all of them, otherwise `Plain`.
 * The Material version is loaded on first render; `WhileLoading` is shown until then.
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
