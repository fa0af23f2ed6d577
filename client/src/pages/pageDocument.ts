import { scriptJson } from '../text/scriptJson';

/** The server's script that renders pages. */
export const PAGE_RUNTIME_PATH = '/api/v1/assets/page-runtime.js';

export interface PageDocumentOptions {
  runtime: string;
  /** The untrusted page source, written by a bot. */
  code: string;
  theme: string;
  /** Shown by the runtime if the page fails to render. */
  errorTitle: string;
  lang: string;
  touch?: boolean;
  /** Whether the page may send replies to its chat. */
  reply?: boolean;
  surface?: string;
  /** The height of the safe area at the bottom, in pixels. */
  bottomInset?: number;
}

const surfaceStyle = (surface = '') =>
  /^#[\da-f]{3,8}$/i.test(surface)
    ? `<style>@media screen{:root[data-theme]{--background:${surface}}}</style>`
    : '';

const insetStyle = (inset = 0) =>
  Number.isFinite(inset) && inset > 0
    ? `<style>:root{--rk-bottom-inset:${Math.round(inset)}px}</style>`
    : '';

export function pageViewerDocument(options: PageDocumentOptions): string {
  const { runtime, code, theme, errorTitle, lang, touch, reply } = options;
  return [
    `<!DOCTYPE html><html${touch ? ' data-touch' : ''}${reply ? ' data-reply' : ''}>`,
    '<head><meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<script>${runtime}</script>`,
    surfaceStyle(options.surface),
    insetStyle(options.bottomInset),
    '</head><body><div id="root"></div>',
    `<script>WembletPage.mount(${scriptJson({ code, theme, errorTitle, lang })})</script>`,
    '</body></html>',
  ].join('');
}
