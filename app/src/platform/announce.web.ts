const HIDDEN = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';

let region: HTMLElement | undefined;

function liveRegion(): HTMLElement {
  if (region?.isConnected) return region;
  region = document.createElement('div');
  region.setAttribute('aria-live', 'polite');
  region.style.cssText = HIDDEN;
  document.body.append(region);
  return region;
}

/** Screen readers read out what changes in a live region, and only what changes. */
export function announce(text: string): void {
  const target = liveRegion();
  target.textContent = '';
  setTimeout(() => {
    target.textContent = text;
  }, 100);
}

/** A browser reads out alerts and live regions by itself. */
export function useSaidAloud(_text: string | false | null | undefined): void {}
