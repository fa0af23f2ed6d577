/*
 * Serves the browser script that shows a page, with an entity tag so that clients can reuse their
 * copy. The script and its tag are fixed when the module loads, and each request is answered with
 * either the whole script or an empty 304.
 */
import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';

// Replaces the script that renders pages. Here, a page is plain HTML with scripts.

export const PAGE_SCRIPT_PATH = '/api/v1/assets/page-runtime.js';

/**
 * Clicks on buttons become messages to the page's own window, where a host can listen. Copy
 * requests carry ids '0', '1' and so on; the button stays stored under its id, so that the
 * 'copied' answer can change its label. Mounting recreates script elements, because browsers do
 * not run scripts inserted through innerHTML. Inside this template literal, a backtick, a
 * backslash or a dollar sign before a brace would need escaping.
 */
const SCRIPT = `window.WembletPage = (function () {
  var style = document.createElement('style');
  style.textContent =
    ':root { --background: #fff; --ink: #111; --line: #0002; color-scheme: light }' +
    ':root[data-theme=dark] { --background: #0a0a0a; --ink: #eee; --line: #fff3; color-scheme: dark }' +
    'body { margin: 0; background: var(--background); color: var(--ink); font: 17px/1.5 system-ui, sans-serif }' +
    '#root { padding: 20px 20px calc(20px + var(--rk-bottom-inset, 0px)); max-width: 40em; margin: auto }' +
    'h1 { font-size: 28px; line-height: 1.2; margin: 0 0 8px } small { opacity: .6 }' +
    '.picks { list-style: none; padding: 0 } .picks li { padding: 12px 0; border-bottom: 1px solid var(--line) }' +
    'button { font: inherit; font-weight: 600; padding: 10px 16px; margin: 0 8px 8px 0; border: 0; border-radius: 12px; background: #3b82f6; color: #fff }' +
    'meter { width: 100%; height: 24px } table { width: 100%; margin: 12px 0 } td + td { text-align: right }' +
    ':root:not([data-reply]) [data-reply] { display: none }';
  document.head.append(style);

  function ask(type, fields) {
    window.postMessage(Object.assign({ type: 'wemblet-page:' + type }, fields), '*');
  }
  var copying = {};
  addEventListener('message', function (event) {
    var button = event.data && event.data.type === 'wemblet-page:copied' && copying[event.data.id];
    if (button) button.textContent = event.data.ok ? 'Copied' : 'Not copied';
  });
  addEventListener('click', function (event) {
    var button = event.target.closest('button');
    if (!button) return;
    var wants = button.dataset;
    if (wants.reply) ask('reply', { text: wants.reply });
    if (wants.link) ask('open-link', { url: wants.link });
    if (wants.copy) {
      var id = String(Object.keys(copying).length);
      copying[id] = button;
      ask('copy', { id: id, text: wants.copy });
    }
  });

  return {
    mount: function (options) {
      var root = document.getElementById('root');
      document.documentElement.dataset.theme = options.theme;
      document.documentElement.lang = options.lang;
      if (!options.code.trim()) {
        root.textContent = options.errorTitle;
        return;
      }
      root.innerHTML = options.code;
      root.querySelectorAll('script').forEach(function (script) {
        var copy = document.createElement('script');
        copy.text = script.text;
        script.replaceWith(copy);
      });
    }
  };
})();`;

/**
 * Derived from the content, so an edit of the script changes the tag and cached copies are
 * replaced. The quotes are part of the tag, as HTTP requires.
 */
const ETAG = `"${createHash('sha256').update(SCRIPT).digest('hex').slice(0, 16)}"`;

export function sendPageScript({ headers }: IncomingMessage, response: ServerResponse) {
  // Set before the branch, so that both the 304 and the 200 carry the tag.
  response.setHeader('etag', ETAG);
  // The header must equal the tag exactly; a list of tags gets the full script.
  if (headers['if-none-match'] === ETAG) return response.writeHead(304).end();
  response.writeHead(200, { 'content-type': 'text/javascript; charset=utf-8' });
  return response.end(SCRIPT);
}
