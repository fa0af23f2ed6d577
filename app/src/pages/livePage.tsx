import {
  createPageTaps,
  type PageChat,
  pageChat,
  pageCopyRequest,
  pageCopyResult,
  pageLinkRequest,
  pageMessage,
  pageReplyRequest,
} from '@wemblix/client/pages';
import type { PageDetail } from '@wemblix/schema/artifacts';
import { router, useNavigation } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { SandboxedHtmlPreview } from '../artifacts/sandboxedHtml';
import { MarkdownLinkPromptProvider, useNativeLinkConfirm } from '../markdown/linkPrompt';
import { copyText } from '../platform/clipboard';
import { offerPageReply } from './pageReply';

/** The request of a page may arrive up to this time before the touch that has caused it. */
const TOUCH_DELAY_MS = 100;

interface LivePageProps {
  page: PageDetail;
  html: string;
  background: string;
}

/** An interactive page. Each tap allows it to reply to its chat, copy text or open a link once. */
export const LivePage = (props: LivePageProps) => (
  // A link can send text that was typed into the page to any site. Therefore every link needs a
  // confirmation, even to trusted sites.
  <MarkdownLinkPromptProvider>
    <PageWithActions {...props} />
  </MarkdownLinkPromptProvider>
);

function PageWithActions({ page, html, background }: LivePageProps) {
  const [taps] = useState(() => createPageTaps());
  const openLink = useNativeLinkConfirm();
  const openChat = useOpenChat();

  useEffect(() => taps.clear, [taps]);

  const handleMessage = (text: string, answer: (payload: unknown) => void) => {
    setTimeout(() => handleRequest(text, answer), TOUCH_DELAY_MS);
  };
  const handleRequest = (text: string, answer: (payload: unknown) => void) => {
    if (!taps.allowsAction()) return;
    const message = pageMessage(text);
    const chat = pageChat(page);
    const reply = chat && pageReplyRequest(message);
    const link = pageLinkRequest(message);
    const copy = pageCopyRequest(message);
    if (!reply && !link && !copy) return;

    taps.clear();
    if (reply) {
      offerPageReply(chat.threadKey, { text: reply, page: { id: page.id, title: page.title } });
      openChat(chat);
    } else if (link) void openLink(link);
    else if (copy) {
      const respond = (ok: boolean) => answer(pageCopyResult(copy.id, ok));
      copyText(copy.text).then(
        () => respond(true),
        () => respond(false),
      );
    }
  };
  return (
    <View
      onTouchStart={({ nativeEvent }) => taps.touchStarted(nativeEvent, nativeEvent.touches.length)}
      onTouchMove={({ nativeEvent }) => taps.touchMoved(nativeEvent)}
      onTouchEnd={({ nativeEvent }) => taps.touchEnded(nativeEvent)}
      onTouchCancel={taps.touchCancelled}
      style={styles.fill}
    >
      <SandboxedHtmlPreview
        html={html}
        label={page.title}
        background={background}
        onMessage={handleMessage}
        onPress={taps.tapped}
      />
    </View>
  );
}

/**
 * Returns a function that opens a chat. It goes back if the page was opened from this chat, and
 * replaces the page otherwise.
 */
function useOpenChat(): (chat: PageChat) => void {
  const navigation = useNavigation();
  return ({ pathname, key, threadKey }) => {
    if (!navigation.isFocused()) return;
    const { routes, index } = navigation.getState() ?? { routes: [], index: 0 };
    const below = routes[index - 1];
    const isBelow = `/${below?.name}` === pathname && Object(below?.params)[key] === threadKey;
    if (isBelow) navigation.goBack();
    else router.replace({ pathname, params: { [key]: threadKey } });
  };
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
