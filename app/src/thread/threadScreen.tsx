/*
 * Puts together the conversation screen from the messages, a delayed loading indicator and the
 * writing area. `useOpenConversation` supplies the state that most other hooks and both areas
 * build on; the facts and the current user are derived from it and passed along. Sending starts in
 * the writing hook, which hands `send` to the message list too. The height of the writing area
 * flows back the other way and becomes the space below the messages.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { FadeIn } from 'react-native-reanimated';

import { useMobileTokens } from '../appearance/theme';
import { useChatOnScreen } from '../chats/chatOnScreen';
import { Animated } from '../ui/libraries';
import { useAutoSpeakReply } from '../voice/readReplies';
import { type ConversationSource, useOpenConversation } from './history/openConversation';
import { ConversationMessages } from './list/conversationMessages';
import { useReplyAnnounced } from './replyAnnounced';
import { useThreadColumn } from './threadColumn';
import { useMe } from './threadContext';
import { useThreadFacts } from './threadFacts';
import { useThreadHeader } from './threadHeader';
import { useDockHeight } from './writing/dockHeight';
import { useThreadWriting } from './writing/threadWriting';
import { WritingArea } from './writing/writingArea';

/** Delay before the loading indicator is shown. */
const LOADING_MS = 400;

/** Conversation screen. Needs a different `key` for each chat and user. */
export function Thread(source: ConversationSource) {
  const { background, mutedForeground } = useMobileTokens();
  const { columnWidth, columnPadding, bottom } = useThreadColumn();
  // Reported by the writing area through `onHeight`. The list takes the larger inset: a height of
  // 90 wins over a `bottom` of 34, and a read-only chat with height 0 still keeps 34.
  const [dockHeight, setDockHeight] = useDockHeight();

  const conversation = useOpenConversation(source);
  const { spaceId, readOnly, view, feedback, visible } = conversation;
  const facts = useThreadFacts(conversation, source.route.name);
  const me = useMe(conversation.focused);
  // `creativeApps` is taken out because the header opens it and its sheet is rendered beside the
  // main view, not inside the writing area.
  const { composerRef, creativeApps, ...writing } = useThreadWriting(conversation, facts, me);
  useThreadHeader(conversation, facts, creativeApps.open);
  useAutoSpeakReply({ ...view, bot: facts.currentBot, spaceId, visible });
  useReplyAnnounced(conversation, facts);
  useChatOnScreen();

  return (
    <KeyboardAvoidingView
      behavior="padding"
      automaticOffset
      style={[styles.fill, { backgroundColor: background }]}
    >
      <View style={styles.fill}>
        <ConversationMessages
          conversation={conversation}
          facts={facts}
          me={me}
          send={writing.send}
          columnWidth={columnWidth}
          columnPadding={columnPadding}
          bottomInset={Math.max(dockHeight, readOnly ? bottom : 0)}
        />
        {!view.snapshot && !feedback.error && (
          <Animated.View entering={FadeIn.delay(LOADING_MS)} style={styles.loading}>
            <ActivityIndicator color={mutedForeground} />
          </Animated.View>
        )}
        <WritingArea
          {...writing}
          conversation={conversation}
          facts={facts}
          me={me}
          composerRef={composerRef}
          columnPadding={columnPadding}
          onHeight={setDockHeight}
        />
      </View>
      {creativeApps.sheet}
    </KeyboardAvoidingView>
  );
}

/**
 * The loading layer covers the whole area, so it lets touches through to what lies beneath it.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  loading: { ...StyleSheet.absoluteFill, justifyContent: 'center', pointerEvents: 'none' },
});
