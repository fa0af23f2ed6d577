import { scriptJson } from '@wemblix/client/text';

// Wraps untrusted HTML in two nested sandboxed iframes. The inner one has an opaque origin, and the
// Content-Security-Policy of the outer one blocks its navigation and form submissions. So the
// document can't leak data by navigating, and has no access to the camera, the microphone or
// downloads. One leak remains: desktop Chromium resolves the host name of a URL before it blocks
// the navigation.

/**
 * A message from a frame to the app. `frame` is a key that proves it comes from our script, not
 * from the document.
 */
export type FrameReport = { frame: string } & (
  | { message: string }
  | { pressed: true }
  | { left: true }
);

interface FramedDocument {
  html: string;
  scriptBefore?: string;
  scriptAfter?: string;
  scrollEnabled?: boolean;
}

/** Sandbox flags of both frames: the inner one can't have more than the outer one. */
export const FRAME_SANDBOX = 'allow-scripts allow-forms allow-modals';

/**
 * Returns the markup of the outer frame, which runs `ownScript` first. Only our scripts know `key`.
 */
export function framedDocument(key: string, document: FramedDocument, ownScript = ''): string {
  const scrolling = document.scrollEnabled === false ? ' scrolling="no"' : '';
  const content = attributeText(documentWithBridge(key, document));
  return `<!DOCTYPE html><meta http-equiv="Content-Security-Policy" content="frame-src 'none'; form-action 'none'">
<meta name="viewport" content="width=device-width">
<style>html,body,iframe{margin:0;border:0;width:100%;height:100%;display:block;overflow:hidden}</style>
<script>${ownScript};(${watchLeaving})(${scriptJson(key)})</script>
<iframe sandbox="${FRAME_SANDBOX}"${scrolling} srcdoc="${content}"></iframe>`;
}

const attributeText = (text: string) => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;');

/**
 * Our scripts come before the document's own policy, which would block them. The base makes links
 * such as "#chapter-2" scroll within the document, rather than navigate to the app's URL.
 */
function documentWithBridge(
  key: string,
  { html, scriptBefore = '', scriptAfter = '' }: FramedDocument,
) {
  const doctype = /^\s*<!doctype[^>]*>/i.exec(html)?.[0] ?? '';
  const scripts = [
    `(${bridge})(${scriptJson(key)})`,
    `(${emulateWindow})()`,
    scriptBefore,
    scriptAfter && `addEventListener('load',function(){${scriptAfter}\n})`,
  ];
  const elements = scripts
    .filter(Boolean)
    .map((script) => `<script>${scriptText(script)}</script>`);
  return `${doctype}<base href="about:srcdoc">${elements.join('')}${html.slice(doctype.length)}`;
}

/** Escapes what would end a script element. Within string literals, the value stays the same. */
const scriptText = (script: string) => script.replace(/<(?=\/script|!--)/gi, '\\x3c');

// Strings rather than functions: a bundler would rename variables and add instrumentation.

/** Runs in the outer frame: the inner one is gone once its document has navigated away. */
const watchLeaving = `function(key){
  addEventListener('message', function(event){
    if (event.data === key) parent.postMessage({frame: key, left: true}, '*');
  });
}`;

/**
 * The document can patch every object and function that it shares with this script, and could learn
 * the key that way. So each report is a new object, sent through the functions of other frames.
 */
const bridge = `function(key){
  'use strict';
  document.currentScript.remove();
  var outside = parent, app = parent.parent;
  window.ReactNativeWebView = {postMessage: function(text){
    app.postMessage({frame: key, message: '' + text}, '*');
  }};
  addEventListener('click', function(event){
    if (event.isTrusted) app.postMessage({frame: key, pressed: true}, '*');
  }, true);
  addEventListener('pagehide', function(){ outside.postMessage(key, '*'); });
  addEventListener('message', function(event){
    if (event.source !== app) return;
    event.stopImmediatePropagation();
    var script = document.createElement('script');
    script.text = event.data.run;
    document.documentElement.append(script);
    script.remove();
  }, true);
}`;

/** Pages expect a window of their own. Replaces APIs that would throw in a sandboxed frame. */
const emulateWindow = `function(){
  // Following a link or submitting a form would only unload the document.
  addEventListener('click', function(event){
    var target = event.composedPath()[0];
    var link = target.closest && target.closest('a,area');
    // SVG links may use the older attribute.
    var name = link && link.hasAttribute('href') ? 'href' : 'xlink:href';
    if (link && link.hasAttribute(name) && link.getAttribute(name)[0] !== '#') event.preventDefault();
    // With a modifier key, a link opens in a new window, even from within a closed shadow root.
    if (event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) event.preventDefault();
  }, true);
  addEventListener('auxclick', function(event){ event.preventDefault(); }, true);
  addEventListener('submit', function(event){
    var button = event.submitter;
    var method = button && button.getAttribute('formmethod') || event.target.getAttribute('method');
    if (!/^dialog$/i.test(method)) event.preventDefault();
  }, true);
  HTMLFormElement.prototype.submit = function(){};

  // These throw in a frame with an opaque origin. Stored values last until the page is unloaded.
  history.pushState = history.replaceState = function(){};
  Object.defineProperty(document, 'cookie', {get: function(){ return ''; }, set: function(){}});

  var storage = {
    getItem: function(key){ return Object.keys(this).includes('' + key) ? this[key] : null; },
    setItem: function(key, value){ this[key] = value; },
    removeItem: function(key){ delete this[key]; },
    clear: function(){ for (var key of Object.keys(this)) delete this[key]; },
    key: function(at){ return at < this.length ? Object.keys(this)[at] : null; },
    get length(){ return Object.keys(this).length; }
  };
  var keep = function(kept, key, value){ kept[key] = '' + value; return true; };
  ['localStorage', 'sessionStorage'].forEach(function(name){
    Object.defineProperty(window, name, {value: new Proxy(Object.create(storage), {set: keep})});
  });

  // Missing in web views, whose documents are not secure contexts.
  crypto.randomUUID = crypto.randomUUID || function(){
    return '10000000-1000-4000-8000-100000000000'.replace(/[018]/g, function(digit){
      return (digit ^ crypto.getRandomValues(new Uint8Array(1))[0] & 15 >> digit / 4).toString(16);
    });
  };

  // The clipboard API throws as well, but the copy command is allowed after a user action.
  Object.defineProperty(navigator, 'clipboard', {value: {writeText: function(text){
    var write = function(event){
      event.clipboardData.setData('text/plain', text);
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    addEventListener('copy', write, true);
    var isCopied = document.execCommand('copy');
    removeEventListener('copy', write, true);
    return isCopied ? Promise.resolve() : Promise.reject(new Error('Not allowed'));
  }}});

  // Dialogs cover the whole app, so each user action allows a few of them, and none on unload.
  addEventListener('beforeunload', function(event){ event.stopImmediatePropagation(); }, true);
  var allowed = 0, apply = Reflect.apply;
  ['click', 'keydown'].forEach(function(type){
    addEventListener(type, function(event){ if (event.isTrusted) allowed = 5; }, true);
  });
  [['alert'], ['print'], ['confirm', false], ['prompt', null]].forEach(function(question){
    var ask = window[question[0]], refusal = question[1];
    window[question[0]] = function(){
      return allowed-- > 0 ? apply(ask, window, arguments) : refusal;
    };
  });
  var print = window.print, execCommand = Document.prototype.execCommand;
  var lowerCase = String.prototype.toLowerCase;
  Document.prototype.execCommand = function(command, isShown, value){
    command = '' + command;
    if (apply(lowerCase, command, []) === 'print') return print();
    return apply(execCommand, this, [command, isShown, value]);
  };
}`;
