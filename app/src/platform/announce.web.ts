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
  // A shadow root hides the text from queries and from the browser's search.
  host.attachShadow({ mode: 'closed' }).append(region);
  document.body.append(host);
  return region;
}

/** Screen readers only read out changes of a live region, so the text is cleared first. */
export function announce(text: string): void {
  const target = liveRegion();
  target.textContent = '';
  clearTimeout(timer);
  timer = setTimeout(() => {
    target.textContent = text;
    // Otherwise screen readers would find the text at the end of the page.
    timer = setTimeout(() => {
      target.textContent = '';
    }, HEARD_MS);
  }, 100);
}

/** Browsers read out alerts and live regions by themselves. */
export function useSaidAloud(_text: string | false | null | undefined): void {}
