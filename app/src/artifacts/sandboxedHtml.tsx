import { withSandboxedArtifactCsp } from '@wemblix/client/artifacts';
import { scriptJson } from '@wemblix/client/text';
import { useRef, useState } from 'react';

import { useI18n } from '../appearance/language';
import { DocumentWebView, type WebViewHandle } from '../platform/webView';
import { PreviewNote } from './previewNote';
import { sealPage, withoutBlockedElements } from './sealedPage';

interface SandboxedHtmlPreviewProps {
  html: string;
  /** Defaults to white, even in dark mode, because most pages expect it. */
  background?: string;
  scrollEnabled?: boolean;
  /** Accessibility label. */
  label?: string;
  /** Called with each message of the page to itself, as JSON. `answer` posts a message back. */
  onMessage?: (text: string, answer: (payload: unknown) => void) => void;
  /** Called for presses inside the page, but only in browsers. */
  onPress?: () => void;
}

/** Renders untrusted HTML in a sandbox that blocks network access and navigation. */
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
      html={withSandboxedArtifactCsp(withoutBlockedElements(html))}
      scriptBefore={[
        sealPage,
        onMessage && forwardMessages,
        rest.scrollEnabled === false && disableFocus,
      ]
        .filter(Boolean)
        .join(';')}
      onFailure={() => setFailed(html)}
      backgroundColor={background}
      onMessage={onMessage && ((text) => onMessage(text, answer))}
    />
  );
}

// Scripts are strings, because the bundler would rename and instrument functions.

const forwardMessages = `(function(){
  var app = window.ReactNativeWebView;
  addEventListener('message', function(event){
    // Libraries post thousands of strings per second to their own window, to schedule tasks.
    if (event.source !== window || typeof event.data !== 'object') return;
    try { app.postMessage(JSON.stringify(event.data)); } catch (error) {}
  });
})()`;

/** For previews. Otherwise, the chat would scroll to each page that focuses a field. */
const disableFocus = `(function(){
  var element = Element.prototype;
  window.find = HTMLElement.prototype.focus = SVGElement.prototype.focus =
    element.scrollIntoView = element.scrollIntoViewIfNeeded = function(){};
})()`;
