import { scriptJson } from '@wemblix/client/text';
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { WebView } from 'react-native-webview';

import { useFramedDocument } from './documentFrame';

export interface WebViewHandle {
  /** Runs a script in the page that is shown. */
  run(script: string): void;
}

interface WebViewProps {
  ref?: Ref<WebViewHandle>;
  /** Runs before the page's own content; on some phones only beside its first scripts. */
  scriptBefore?: string;
  /** Runs after each load of the page. */
  scriptAfter?: string;
  /** The page didn't load, the server answered with an error, or a document doesn't stay. */
  onFailure?: () => void;
  backgroundColor?: string;
  /** What screen readers say of it. */
  label?: string;
}

export interface DocumentWebViewProps extends WebViewProps {
  html: string;
  /** What the document hands to `ReactNativeWebView.postMessage`. */
  onMessage?: (text: string) => void;
  /**
   * A press inside the document, told before what the document does with it. Only a browser needs
   * this, whose frames keep their touches; on the phone the views around see them.
   */
  onPress?: () => void;
  scrollEnabled?: boolean;
}

const isOwnDocument = (address: string) => /^about:(blank\/?|srcdoc)(#|$)/.test(address);

/** The frames report to the page around them, which is the view itself. */
const PASS_ON_REPORTS = `addEventListener('message', function(event){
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
 * Shows an HTML text that nobody vouches for. It reaches no file, no storage and no other page; what
 * it may load is up to the policy written in the text.
 */
export function DocumentWebView(props: DocumentWebViewProps) {
  const { scrollEnabled = true, backgroundColor } = props;
  const view = useRef<WebView>(null);
  const { returns, markup, putBack, hear } = useFramedDocument(
    // The views around hear a press by themselves.
    { ...props, onPress: undefined },
    PASS_ON_REPORTS,
  );
  /** How often the system ended the page to save memory, which leaves the view white. */
  const [losses, setLosses] = useState(0);
  const drawAnew = () => setLosses((times) => times + 1);
  useImperativeHandle(props.ref, () => ({
    run: (script) =>
      view.current?.injectJavaScript(`frames[0].postMessage(${scriptJson({ run: script })}, '*')`),
  }));
  return (
    <WebView
      key={`${returns} ${losses}`}
      ref={view}
      accessibilityLabel={props.label}
      source={{ html: markup, baseUrl: 'about:blank' }}
      style={[styles.fill, { backgroundColor }]}
      onMessage={({ nativeEvent }) => hear(() => readReport(nativeEvent.data))}
      onError={props.onFailure}
      onHttpError={props.onFailure}
      renderError={() => <View style={styles.fill} />}
      // Any address that is not on this list is handed to other apps, without a press: so all are,
      // and the next line refuses them.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => isOwnDocument(url)}
      // Android waits for that answer only so long and then loads the page all the same.
      onLoadStart={({ nativeEvent }) => {
        if (!isOwnDocument(nativeEvent.url)) putBack();
      }}
      // A page that ended by itself would do so again and again.
      onRenderProcessGone={({ nativeEvent }) => (nativeEvent.didCrash ? putBack(true) : drawAnew())}
      onContentProcessDidTerminate={drawAnew}
      javaScriptCanOpenWindowsAutomatically={false}
      setSupportMultipleWindows={false}
      allowsLinkPreview={false}
      dataDetectorTypes="none"
      domStorageEnabled={false}
      allowFileAccess={false}
      allowFileAccessFromFileURLs={false}
      allowUniversalAccessFromFileURLs={false}
      thirdPartyCookiesEnabled={false}
      sharedCookiesEnabled={false}
      mixedContentMode="never"
      cacheEnabled={false}
      scrollEnabled={scrollEnabled}
      showsVerticalScrollIndicator={scrollEnabled}
      bounces={false}
      overScrollMode="never"
    />
  );
}

/** Whether our scripts get into a page of the server, and all its messages out. */
export const REACHES_INTO_PAGES = true;

export interface PageWebViewProps extends WebViewProps {
  address: string;
  /** False for a picture of the page: it takes no touches and is not read out. */
  interactive: boolean;
  /** With the address of the page that speaks, which need not be the one asked for. */
  onMessage?: (text: string, pageAddress: string) => void;
  onLoadStart?: (pageAddress: string) => void;
  /** The system ended the page to save memory; it stays empty until it is loaded anew. */
  onPageLost?: () => void;
}

/** Shows a page of the server, such as the screen of a remote computer. */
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
        injectedJavaScript={props.scriptAfter}
        onMessage={onMessage && (({ nativeEvent }) => onMessage(nativeEvent.data, nativeEvent.url))}
        // Android also tells of pages that only changed their own history.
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
