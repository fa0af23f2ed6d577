/*
 * Builds what a web view needs to draw a Mermaid diagram, and reads what it sends back.
 * diagramDocument gives the page, which loads the library; diagramBootScript then runs in it, with
 * a config from chatMermaidConfig, and posts messages that parseDiagramMessage checks. The page
 * starts with an empty holder element, and the script must run after the library has loaded, or it
 * reports a failure. Separately, mermaidSvgImage turns SVG text that is already rendered into an
 * image with a known size.
 */
import type { Tokens } from '../appearance/tokens';
import { scriptJson } from '../text/scriptJson';

// Diagrams are rendered by a library from the server, in a sandboxed page that can do nothing else.

export const isMermaidFence = (info?: string | null): boolean =>
  info?.trim().split(/\s/)[0]?.toLowerCase() === 'mermaid';

export const CHAT_DIAGRAM_FONT =
  'ui-sans-serif, system-ui, -apple-system, "Segoe UI", Roboto, "Helvetica Neue", Arial, sans-serif';

/** Configures the diagram library: strict security, and the colors of the chat. */
export function chatMermaidConfig(
  tokens: Tokens,
  colorScheme: 'dark' | 'light',
  { fontFamily = CHAT_DIAGRAM_FONT, surface = tokens.card } = {},
) {
  const darkMode = colorScheme === 'dark';
  // The colors rely on the theme "base", which Mermaid intends for custom themeVariables. The
  // values of darkMode and fontFamily are given twice, for the config itself and for the theme,
  // and should stay equal. Without HTML labels, text is drawn as SVG text.
  return {
    startOnLoad: false,
    securityLevel: 'strict',
    // Settings that directives in a diagram can't change.
    secure: [
      'secure',
      'securityLevel',
      'startOnLoad',
      'maxTextSize',
      'suppressErrorRendering',
      'maxEdges',
      'htmlLabels',
      'themeCSS',
      'fontFamily',
      'altFontFamily',
    ],
    suppressErrorRendering: true,
    htmlLabels: false,
    flowchart: { htmlLabels: false },
    theme: 'base',
    darkMode,
    fontFamily,
    themeVariables: {
      darkMode,
      fontFamily,
      fontSize: '14px',
      background: surface,
      edgeLabelBackground: surface,
      sequenceNumberColor: surface,
      textColor: tokens.foreground,
      primaryTextColor: tokens.foreground,
      secondaryTextColor: tokens.foreground,
      tertiaryTextColor: tokens.foreground,
      nodeTextColor: tokens.foreground,
      titleColor: tokens.foreground,
      noteTextColor: tokens.foreground,
      actorTextColor: tokens.foreground,
      signalColor: tokens.foreground,
      signalTextColor: tokens.foreground,
      labelTextColor: tokens.foreground,
      loopTextColor: tokens.foreground,
      lineColor: tokens.mutedForeground,
      primaryBorderColor: tokens.mutedForeground,
      secondaryBorderColor: tokens.mutedForeground,
      tertiaryBorderColor: tokens.mutedForeground,
      nodeBorder: tokens.mutedForeground,
      clusterBorder: tokens.mutedForeground,
      noteBorderColor: tokens.mutedForeground,
      actorBorder: tokens.mutedForeground,
      actorLineColor: tokens.mutedForeground,
      labelBoxBorderColor: tokens.mutedForeground,
      activationBorderColor: tokens.mutedForeground,
      primaryColor: tokens.accent,
      mainBkg: tokens.accent,
      actorBkg: tokens.accent,
      labelBoxBkgColor: tokens.accent,
      secondaryColor: tokens.secondary,
      tertiaryColor: tokens.secondary,
      noteBkgColor: tokens.secondary,
      activationBkgColor: tokens.secondary,
      clusterBkg: tokens.muted,
      errorBkgColor: tokens.destructiveFill,
      errorTextColor: tokens.destructiveForeground,
    },
  };
}

export const DIAGRAM_SCRIPT_PATH = '/api/v1/assets/mermaid.js';
/** How long rendering a diagram may take. */
export const DIAGRAM_TIMEOUT_MS = 20_000;
/** Higher diagrams aren't shown. */
export const MAX_DIAGRAM_HEIGHT = 10_000;

export const diagramScriptUrl = (apiBase: string): string =>
  new URL(DIAGRAM_SCRIPT_PATH, apiBase).href;

/**
 * The ampersand must be replaced first, or else those of the other entities would be escaped
 * again. The result is meant for attributes in double quotes, as single quotes stay as they are.
 */
const attributeText = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;');

/** The page that renders a diagram. Its policy allows the library and no other requests. */
export function diagramDocument(scriptUrl: string): string {
  // Inline styles are needed for the style element of the page and for the minimum width that the
  // boot script sets. Inline scripts stay blocked, so the boot script can't simply be placed in
  // the HTML as a script element.
  const policy = [
    "default-src 'none'",
    `script-src ${scriptUrl}`,
    "style-src 'unsafe-inline'",
    'img-src data:',
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
  // The policy has to come before the script element, since a policy in a meta element doesn't
  // apply to what precedes it. Its URL and the one in the script element must be the same, or the
  // library is blocked.
  return `<!DOCTYPE html><html><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1">
<meta http-equiv="Content-Security-Policy" content="${attributeText(policy)}">
<style>
html, body { margin: 0; padding: 0; background: transparent; overflow-x: auto; overflow-y: hidden; }
#diagram svg { display: block; max-width: 100%; height: auto; margin: 0 auto; }
</style>
<script src="${attributeText(scriptUrl)}"></script>
</head><body><div id="diagram"></div></body></html>`;
}

/**
 * Runs in the page once it has loaded, and reports the height of the diagram. A wide diagram is
 * scaled down to the screen as far as it stays readable, and scrolls horizontally beyond that.
 */
export const diagramBootScript = (
  source: string,
  config: ReturnType<typeof chatMermaidConfig>,
): string => `(function () {
  var post = function (message) { window.ReactNativeWebView.postMessage(JSON.stringify(message)); };
  var fail = function () { post({ type: 'failed' }); };
  var source = ${scriptJson(source)};
  var library = window.mermaid;
  if (!library) return fail();
  try { library.initialize(${scriptJson(config)}); } catch (error) { return fail(); }
  Promise.resolve()
    .then(function () { return library.parse(source, { suppressErrors: true }); })
    .then(function (valid) {
      if (!valid) return fail();
      return library.render('rk-mermaid', source).then(function (drawn) {
        var holder = document.getElementById('diagram');
        holder.innerHTML = drawn.svg;
        var svg = holder.querySelector('svg');
        var box = svg && svg.viewBox && svg.viewBox.baseVal;
        if (box && box.width > 0) svg.style.minWidth = Math.ceil(box.width * 0.8) + 'px';
        var measure = function () {
          post({ type: 'drawn', height: Math.ceil(holder.getBoundingClientRect().height) });
        };
        measure();
        if (window.ResizeObserver) new ResizeObserver(measure).observe(holder);
      });
    })
    .catch(fail);
})();
true;`;

/**
 * "drawn" can arrive repeatedly for one diagram: where ResizeObserver exists, the boot script
 * measures again whenever the holder changes its size. So a later height replaces an earlier one.
 */
export type DiagramMessage = { type: 'drawn'; height: number } | { type: 'failed' };

/** Parses a message of the page; null if it is none. */
export function parseDiagramMessage(text: string): DiagramMessage | null {
  // The fields are unknown until checked, because the text can be any JSON. Object() turns null
  // into an empty object, which can be destructured and then fails the checks below, instead of
  // throwing.
  let message: { type?: unknown; height?: unknown };
  try {
    message = Object(JSON.parse(text));
  } catch {
    return null;
  }
  const { type, height } = message;
  // Builds a new object, so that further fields of the message aren't passed on.
  if (type === 'failed') return { type };
  // Number.isFinite doesn't convert its argument, so the string "9" is rejected as well as a
  // missing height.
  if (type !== 'drawn' || !Number.isFinite(height) || (height as number) <= 0) return null;
  // The limit itself is allowed: 10000 is drawn, and 10000.5 is a failure.
  return (height as number) > MAX_DIAGRAM_HEIGHT
    ? { type: 'failed' }
    : { type, height: height as number };
}

/**
 * The size is in whole pixels, rounded up, while the SVG inside src keeps its exact size.
 */
export interface DiagramImage {
  src: string;
  width: number;
  height: number;
  alt: string;
}

/**
 * Must have an entry for each entity that the pattern for the title in mermaidSvgImage matches, or
 * the text "undefined" would end up in the alt text.
 */
const ENTITIES: Record<string, string> = {
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
};

/** Converts a rendered diagram into an image; null if its size is unknown. */
export function mermaidSvgImage(svg: string, fallbackAlt: string): DiagramImage | null {
  // Takes the opening tag of the first svg element. Without one, the empty string leads to an
  // empty viewBox, to a size of zero and so to null.
  const tag = /<svg\b[^>]*>/i.exec(svg)?.[0] ?? '';
  const viewBox = /\sviewBox\s*=\s*["']([^"']*)["']/i.exec(tag)?.[1] ?? '';
  // A viewBox has the order x, y, width, height, so the first two are skipped: "0 0 10.5 20" gives
  // 10.5 and 20. If values are missing, the defaults of 0 apply.
  const [width = 0, height = 0] = viewBox
    .trim()
    .split(/[\s,]+/)
    .slice(2)
    .map(Number);
  // Written as a negation so that NaN, from a value that isn't a number, is refused too.
  if (!(width > 0 && height > 0)) return null;

  // Gives the image the size of its viewBox instead of a relative one such as "100%". The old
  // width and height must be removed before the new ones are added, or these would be removed as
  // well. The max-width goes too, as it could limit the size, but other styles stay: "max-width:
  // 10.5px; color: red" becomes "color: red".
  const sized = tag
    .replace(/\s(?:width|height)\s*=\s*(?:"[^"]*"|'[^']*')/gi, '')
    .replace(/max-width\s*:[^;"']*;?\s*/i, '')
    .replace(/^<svg/i, (name) => `${name} width="${width}" height="${height}"`);
  const title = /<title\b[^>]*>([\s\S]*?)<\/title>/i.exec(svg)?.[1]?.trim() ?? '';
  // The function in replace keeps a "$" in the tag from being read as a replacement pattern.
  // Encoding is needed because a "#", as in colors, would otherwise end the data of the URL. The
  // entities of the title are decoded in one pass, so "&amp;lt;" becomes "&lt;" and not "<". An
  // empty title gives way to fallbackAlt.
  return {
    src: `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg.replace(tag, () => sized))}`,
    width: Math.ceil(width),
    height: Math.ceil(height),
    alt: title.replace(/&(?:amp|lt|gt|quot|#39);/g, (entity) => ENTITIES[entity]!) || fallbackAlt,
  };
}
