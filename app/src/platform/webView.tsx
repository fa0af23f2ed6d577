import { scriptJson } from '@wemblix/client/text';
import { type Ref, useImperativeHandle, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { WebView } from 'react-native-webview';

import { isAppInForeground } from './appForeground';
import { useFramedDocument } from './documentFrame';

export interface WebViewHandle {
  run(script: string): void;
}

interface WebViewProps {
  ref?: Ref<WebViewHandle>;
  /** Runs before the page's own scripts; some phones run it concurrently with the first ones. */
  scriptBefore?: string;
  scriptAfter?: string;
  /** Loading failed, the server returned an error, or a document keeps navigating or crashing. */
  onFailure?: () => void;
  backgroundColor?: string;
  /** Accessibility label. */
  label?: string;
}

export interface DocumentWebViewProps extends WebViewProps {
  html: string;
  /** Called with the argument of `ReactNativeWebView.postMessage`. */
  onMessage?: (text: string) => void;
  /**
   * Called when the document is clicked, before its own handlers run. Browsers only: their iframes
   * don't propagate pointer events, whereas on phones the surrounding views get the touches.
   */
  onPress?: () => void;
  scrollEnabled?: boolean;
  /** Whether the document's scripts may come from the browser's cache. */
  caches?: boolean;
}

const isOwnDocument = (address: string) => /^about:(blank\/?|srcdoc)(#|$)/.test(address);

/** A heavy page can take minutes until it crashes again. */
const CRASH_LOOP_MS = 5 * 60_000;

/** The frames post their reports to the parent page, which is the web view's main document. */
const FORWARD_REPORTS = `addEventListener('message', function(event){
  ReactNativeWebView.postMessage(JSON.stringify(event.data));
})`;

function readReport(text: string) {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/**
 * Renders untrusted HTML in a sandbox without access to files, storage or other pages. Only the
 * Content-Security-Policy in the HTML limits what it may load.
 */
export function DocumentWebView(props: DocumentWebViewProps) {
  const { scrollEnabled = true, caches = false, backgroundColor } = props;
  const view = useRef<WebView>(null);
  const { reloads, markup, reload, handleReport } = useFramedDocument(
    // The surrounding views get the touches themselves.
    { ...props, onPress: undefined },
    FORWARD_REPORTS,
  );
  /**
   * The page has crashed, or the system has terminated it to free memory, probably because the page
   * itself needs too much. In the background, that is normal, and React Native only mounts the new
   * view when the user returns.
   */
  const reloadCrashed = () => reload(isAppInForeground() ? CRASH_LOOP_MS : 0);
  useImperativeHandle(props.ref, () => ({
    run: (script) =>
      view.current?.injectJavaScript(`frames[0].postMessage(${scriptJson({ run: script })}, '*')`),
  }));
  return (
    <WebView
      key={reloads}
      ref={view}
      accessibilityLabel={props.label}
      source={{ html: markup, baseUrl: 'about:blank' }}
      style={[styles.fill, { backgroundColor }]}
      onMessage={({ nativeEvent }) => handleReport(() => readReport(nativeEvent.data))}
      onError={props.onFailure}
      onHttpError={props.onFailure}
      renderError={() => <View style={styles.fill} />}
      // URLs that don't match this list are opened in other apps without a user action. So all of
      // them match, and `onShouldStartLoadWithRequest` blocks them.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => isOwnDocument(url)}
      // Android loads the page anyway if the callback above takes too long.
      onLoadStart={({ nativeEvent }) => {
        if (!isOwnDocument(nativeEvent.url)) reload();
      }}
      onRenderProcessGone={reloadCrashed}
      onContentProcessDidTerminate={reloadCrashed}
      javaScriptCanOpenWindowsAutomatically={false}
      setSupportMultipleWindows={false}
      allowsLinkPreview={false}
      // A string crashes the app on Android.
      dataDetectorTypes={['none']}
      domStorageEnabled={false}
      allowFileAccess={false}
      allowFileAccessFromFileURLs={false}
      allowUniversalAccessFromFileURLs={false}
      thirdPartyCookiesEnabled={false}
      sharedCookiesEnabled={false}
      mixedContentMode="never"
      cacheEnabled={caches}
      scrollEnabled={scrollEnabled}
      showsVerticalScrollIndicator={scrollEnabled}
      bounces={false}
      overScrollMode="never"
    />
  );
}

/**
 * React Native unmounts no views while the app is in the background, so a page of the server would
 * continue to stream. Its screen reloads it when the user returns.
 */
const STOP_IN_BACKGROUND = `document.addEventListener('visibilitychange', function(){
  if (document.hidden) location.replace('about:blank');
});`;

/** Whether scripts can be injected into a page of the server, and all its messages received. */
export const REACHES_INTO_PAGES = true;

export interface PageWebViewProps extends WebViewProps {
  address: string;
  /** False for a preview: it ignores touches and is hidden from screen readers. */
  interactive: boolean;
  /** `pageAddress` is the URL of the page that sent the message, possibly after a redirect. */
  onMessage?: (text: string, pageAddress: string) => void;
  onLoadStart?: (pageAddress: string) => void;
  /** The system has terminated the page to free memory; it stays blank until it is reloaded. */
  onPageLost?: () => void;
}

/** Renders a page of the server, such as the screen of a remote computer. */
export function PageWebView(props: PageWebViewProps) {
  const { address, interactive, onMessage, backgroundColor } = props;
  const view = useRef<WebView>(null);
  useImperativeHandle(props.ref, () => ({
    run: (script) => view.current?.injectJavaScript(script),
  }));
  return (
    <View
      style={styles.fill}
      pointerEvents={interactive ? 'auto' : 'none'}
      accessibilityElementsHidden={!interactive}
      importantForAccessibility={interactive ? 'auto' : 'no-hide-descendants'}
    >
      <WebView
        ref={view}
        accessibilityLabel={props.label}
        source={{ uri: address }}
        style={[styles.fill, { backgroundColor }]}
        injectedJavaScriptBeforeContentLoaded={props.scriptBefore}
        injectedJavaScript={STOP_IN_BACKGROUND + (props.scriptAfter ?? '')}
        onMessage={onMessage && (({ nativeEvent }) => onMessage(nativeEvent.data, nativeEvent.url))}
        // Android also calls this for history changes within the page.
        onLoadStart={({ nativeEvent }) => {
          if (nativeEvent.loading) props.onLoadStart?.(nativeEvent.url);
        }}
        onError={props.onFailure}
        onHttpError={props.onFailure}
        onRenderProcessGone={props.onPageLost}
        onContentProcessDidTerminate={props.onPageLost}
        renderError={() => <View style={styles.fill} />}
        originWhitelist={['*']}
        onShouldStartLoadWithRequest={({ url }) => /^(https?|about|blob|data):/i.test(url)}
        setSupportMultipleWindows={false}
        keyboardDisplayRequiresUserAction={false}
        allowsInlineMediaPlayback
        mediaPlaybackRequiresUserAction={false}
        mixedContentMode="always"
        scrollEnabled={false}
        bounces={false}
        overScrollMode="never"
      />
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
