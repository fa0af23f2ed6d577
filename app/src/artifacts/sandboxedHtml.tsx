import { withSandboxedArtifactCsp } from '@wemblix/client/artifacts';
import { scriptJson } from '@wemblix/client/text';
import { useRef, useState } from 'react';

import { useI18n } from '../appearance/language';
import { DocumentWebView, type WebViewHandle } from '../platform/webView';
import { PreviewNote } from './previewNote';

interface SandboxedHtmlPreviewProps {
  html: string;
  /** White by default, in the dark appearance too: most pages expect it. */
  background?: string;
  scrollEnabled?: boolean;
  /** What screen readers say of it. */
  label?: string;
  /** Hears, as JSON, what the page posts to its own window, and may post a value there in return. */
  onMessage?: (text: string, answer: (payload: unknown) => void) => void;
  /** A press inside the page, which only a browser tells here. */
  onPress?: () => void;
}

/** Shows an HTML text that a bot wrote. It can neither load nor send, nor lead to another address. */
export function SandboxedHtmlPreview({
  html,
  background = 'white',
  onMessage,
  ...rest
}: SandboxedHtmlPreviewProps) {
  const { t } = useI18n();
  const view = useRef<WebViewHandle>(null);
  const [failed, setFailed] = useState<string>();
  const answer = (payload: unknown) =>
    view.current?.run(`window.postMessage(${scriptJson(payload)},'*')`);
  if (failed === html) return <PreviewNote>{t("This page couldn't be shown.")}</PreviewNote>;
  return (
    <DocumentWebView
      {...rest}
      ref={view}
      html={withSandboxedArtifactCsp(html)}
      scriptBefore={onMessage ? `${closeSideDoors};${passOnMessages}` : closeSideDoors}
      onFailure={() => setFailed(html)}
      backgroundColor={background}
      onMessage={onMessage && ((text) => onMessage(text, answer))}
    />
  );
}

// Written as text: a bundler would rename and instrument what runs elsewhere.

/**
 * No policy covers calls between browsers, which can carry anything to anybody. So the page loses
 * them, and with them every frame of its own, which would bring them back.
 */
const closeSideDoors = `(function(){
  Object.getOwnPropertyNames(window).forEach(function(name){
    if (/^(webkit|moz)?RTC/.test(name)) delete window[name];
  });
  var frames = 'iframe,frame,object,embed';
  function withoutFrames(root){
    new MutationObserver(function(){
      root.querySelectorAll(frames).forEach(function(frame){ frame.remove(); });
    }).observe(root, {childList: true, subtree: true});
    return root;
  }
  withoutFrames(document);
  var attachShadow = Element.prototype.attachShadow;
  Element.prototype.attachShadow = function(options){
    return withoutFrames(attachShadow.call(this, options));
  };
})()`;

const passOnMessages = `(function(){
  var app = window.ReactNativeWebView;
  addEventListener('message', function(event){
    if (event.source !== window) return;
    try { app.postMessage(JSON.stringify(event.data)); } catch (error) {}
  });
})()`;
