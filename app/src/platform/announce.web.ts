const HIDDEN = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
const HEARD_MS = 5000;

let region: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

function liveRegion(): HTMLElement {
  if (region?.isConnected) return region;
  const host = document.createElement('div');
  region = document.createElement('div');
  region.setAttribute('aria-live', 'polite');
  region.style.cssText = HIDDEN;
  // What is said is none of the page's texts: whoever looks for those must not find it.
  host.attachShadow({ mode: 'closed' }).append(region);
  document.body.append(host);
  return region;
}

/** Screen readers read out what changes in a live region, and only what changes. */
export function announce(text: string): void {
  const target = liveRegion();
  target.textContent = '';
  clearTimeout(timer);
  timer = setTimeout(() => {
    target.textContent = text;
    // It would be found once more at the end of the page.
    timer = setTimeout(() => {
      target.textContent = '';
    }, HEARD_MS);
  }, 100);
}

/** A browser reads out alerts and live regions by itself. */
export function useSaidAloud(_text: string | false | null | undefined): void {}
