import { scriptJson } from '@wemblix/client/text';

// The text of a frame for an HTML text that nobody vouches for, which stands in a frame of its own in
// there: without an origin, below a policy that lets no frame load anything and no form send. So the
// document can't take itself, and what it knows, to another address; and it gets neither camera and
// microphone nor a download.
//
// One leak is left: desktop Chromium resolves the host name of an address before it refuses to navigate
// there.

/** What a frame tells the app. `frame` proves that our script in it speaks, not the document. */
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

/** What both frames may do. A question or a form comes from the inner one, which can do no more. */
export const FRAME_SANDBOX = 'allow-scripts allow-forms allow-modals';

/**
 * The text of the outer frame, in which `ownScript` runs before all else. `key` is known to our
 * scripts alone.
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
 * Our scripts stand before the document's policy, which would refuse them. So does its base: a link to
 * "#chapter-2" then leads to that place. Without one it would lead to the app's address, and away.
 */
function documentWithBridge(
  key: string,
  { html, scriptBefore = '', scriptAfter = '' }: FramedDocument,
) {
  const doctype = /^\s*<!doctype[^>]*>/i.exec(html)?.[0] ?? '';
  const scripts = [
    `(${bridge})(${scriptJson(key)})`,
    `(${actLikeAnyPage})()`,
    scriptBefore,
    scriptAfter && `addEventListener('load',function(){${scriptAfter}\n})`,
  ];
  const elements = scripts
    .filter(Boolean)
    .map((script) => `<script>${scriptText(script)}</script>`);
  return `${doctype}<base href="about:srcdoc">${elements.join('')}${html.slice(doctype.length)}`;
}

/** A script can't hold the text that would end it. Within its strings, this writes the same. */
const scriptText = (script: string) => script.replace(/<(?=\/script|!--)/gi, '\\x3c');

// Written as text: a bundler would rename and instrument what runs elsewhere.

/** The frame outside tells the app, since it is gone itself when the app takes the document away. */
const watchLeaving = `function(key){
  addEventListener('message', function(event){
    if (event.data === key) parent.postMessage({frame: key, left: true}, '*');
  });
}`;

/**
 * The document can change every object and function that it shares with this script, and would use
 * them to learn the key. So each report is written whole, and sent by what belongs to other frames.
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

/** Pages are written for a window of their own. What that has and a frame lacks would end them here. */
const actLikeAnyPage = `function(){
  // A link to another address, or a form that is sent, would only take the document away.
  addEventListener('click', function(event){
    var place = event.composedPath()[0];
    var link = place.closest && place.closest('a,area');
    // Within a drawing, it may have the older name.
    var name = link && link.hasAttribute('href') ? 'href' : 'xlink:href';
    if (link && link.hasAttribute(name) && link.getAttribute(name)[0] !== '#') event.preventDefault();
    // With a key held, a link opens in a new window, wherever the page hides it.
    if (event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) event.preventDefault();
  }, true);
  addEventListener('auxclick', function(event){ event.preventDefault(); }, true);
  addEventListener('submit', function(event){
    var button = event.submitter;
    var method = button && button.getAttribute('formmethod') || event.target.getAttribute('method');
    if (!/^dialog$/i.test(method)) event.preventDefault();
  }, true);
  HTMLFormElement.prototype.submit = function(){};

  // These throw in a frame without an origin. What a page stores lasts as long as it is shown.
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

  // So does this, though a copy in answer to a press is allowed.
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

  // A question covers the whole app. Each press allows a few, at once or later, but none to those who
  // leave the app.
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
