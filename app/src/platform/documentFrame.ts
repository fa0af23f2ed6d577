import { newClientId, scriptJson } from '@wemblix/client/text';
import { useState } from 'react';

import type { DocumentWebViewProps } from './webView';

// How an HTML text is shown that nobody vouches for: in a frame without an origin, inside another one
// whose policy lets no frame load anything. So the document can't take itself, and what it knows, to
// another address; and it gets neither camera and microphone nor a download.

/** What a frame tells the app. `frame` proves that our script in it speaks, not the document. */
type FrameReport = { frame: string } & ({ message: string } | { pressed: true } | { left: true });

/** How often a document that leaves its place is put back before it is given up. */
const MOST_RETURNS = 3;

/** The document of a view, and the reports from its frames, which the view has to pass on. */
export function useFramedDocument(props: DocumentWebViewProps, ownScript?: string) {
  const { html, scriptBefore, scriptAfter, scrollEnabled } = props;
  const [key] = useState(() => newClientId());
  const [left, setLeft] = useState({ html, times: 0 });
  const returns = left.html === html ? left.times : 0;
  const content = returns > MOST_RETURNS ? { html: '' } : { html, scriptBefore, scriptAfter };
  const putBack = () => setLeft({ html, times: returns + 1 });
  return {
    /** Counts how often the document was put back: each time it needs a new view. */
    returns,
    markup: framedDocument(key, { ...content, scrollEnabled }, ownScript),
    putBack,
    hear(report: Partial<FrameReport> | null) {
      if (report?.frame !== key) return;
      if ('message' in report) props.onMessage?.(String(report.message));
      if ('pressed' in report) props.onPress?.();
      if ('left' in report) putBack();
    },
  };
}

type FramedDocument = Pick<
  DocumentWebViewProps,
  'html' | 'scriptBefore' | 'scriptAfter' | 'scrollEnabled'
>;

/**
 * The text of the outer frame, in which `ownScript` runs before all else. `key` is known to our
 * scripts alone.
 */
function framedDocument(key: string, document: FramedDocument, ownScript = ''): string {
  const scrolling = document.scrollEnabled === false ? ' scrolling="no"' : '';
  const content = attributeText(documentWithBridge(key, document));
  return `<!DOCTYPE html><meta http-equiv="Content-Security-Policy" content="frame-src 'none'">
<meta name="viewport" content="width=device-width">
<style>html,body,iframe{margin:0;border:0;width:100%;height:100%;display:block;overflow:hidden}</style>
<script>${ownScript};(${watchLeaving})(${scriptJson(key)})</script>
<iframe sandbox="allow-scripts"${scrolling} srcdoc="${content}"></iframe>`;
}

const attributeText = (text: string) => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;');

/** Our scripts stand before the document's policy, which would refuse them. */
function documentWithBridge(
  key: string,
  { html, scriptBefore = '', scriptAfter = '' }: FramedDocument,
) {
  const doctype = /^\s*<!doctype[^>]*>/i.exec(html)?.[0] ?? '';
  const scripts = [
    `(${bridge})(${scriptJson(key)})`,
    scriptBefore,
    scriptAfter && `addEventListener('load',function(){${scriptAfter}\n})`,
  ];
  const elements = scripts
    .filter(Boolean)
    .map((script) => `<script>${scriptText(script)}</script>`);
  return `${doctype}${elements.join('')}${html.slice(doctype.length)}`;
}

/** A script can't hold the text that would end it. Within its strings, this writes the same. */
const scriptText = (script: string) => script.replace(/<(?=\/script|!--)/gi, '\\x3c');

// Written as text: a bundler would rename and instrument what runs elsewhere.

const watchLeaving = `function(key){
  var loads = 0;
  document.addEventListener('load', function(event){
    if (event.target.tagName === 'IFRAME' && loads++) parent.postMessage({frame: key, left: true}, '*');
  }, true);
}`;

const bridge = `function(key){
  document.currentScript.remove();
  var app = parent.parent;
  function tell(report){ report.frame = key; app.postMessage(report, '*'); }
  window.ReactNativeWebView = {postMessage: function(text){ tell({message: String(text)}); }};
  addEventListener('click', function(event){
    if (event.isTrusted) tell({pressed: true});
    var link = event.target.closest && event.target.closest('a[href]');
    if (link && link.getAttribute('href')[0] !== '#') event.preventDefault();
  }, true);
  addEventListener('message', function(event){
    if (event.source !== app) return;
    event.stopImmediatePropagation();
    var script = document.createElement('script');
    script.text = event.data.run;
    document.documentElement.append(script);
    script.remove();
  }, true);
}`;
