import { scriptJson } from '../text/scriptJson';

/** The server's script that draws pages. */
export const PAGE_RUNTIME_PATH = '/api/v1/assets/page-runtime.js';

export interface PageDocumentOptions {
  /** The source of the server's script. */
  runtime: string;
  /** What the bot wrote. */
  code: string;
  theme: string;
  /** Shown by the script in place of a page that it can't draw. */
  errorTitle: string;
  lang: string;
  touch?: boolean;
  /** The page may offer words for its chat. */
  reply?: boolean;
  surface?: string;
  /** Pixels to keep free at the bottom. */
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

/** The HTML text in which the server's script draws one page. */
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
