import { withSandboxedArtifactCsp } from '@wemblix/client/artifacts';
import { scriptJson } from '@wemblix/client/text';
import { useRef, useState } from 'react';

import { useI18n } from '../appearance/language';
import { DocumentWebView, type WebViewHandle } from '../platform/webView';
import { PreviewNote } from './previewNote';
import { sealPage, withoutDoors } from './sealedPage';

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
      html={withSandboxedArtifactCsp(withoutDoors(html))}
      scriptBefore={[
        sealPage,
        onMessage && passOnMessages,
        rest.scrollEnabled === false && stayInPlace,
      ]
        .filter(Boolean)
        .join(';')}
      onFailure={() => setFailed(html)}
      backgroundColor={background}
      onMessage={onMessage && ((text) => onMessage(text, answer))}
    />
  );
}

// Written as text: a bundler would rename and instrument what runs elsewhere.

const passOnMessages = `(function(){
  var app = window.ReactNativeWebView;
  addEventListener('message', function(event){
    // Libraries put off their work by posting texts to themselves, thousands in a second.
    if (event.source !== window || typeof event.data !== 'object') return;
    try { app.postMessage(JSON.stringify(event.data)); } catch (error) {}
  });
})()`;

/** In a preview, which nobody can touch. Else a chat would jump to each page that starts in a field. */
const stayInPlace = `(function(){
  var element = Element.prototype;
  window.find = HTMLElement.prototype.focus = SVGElement.prototype.focus =
    element.scrollIntoView = element.scrollIntoViewIfNeeded = function(){};
})()`;
