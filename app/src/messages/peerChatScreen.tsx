/*
 * Shows what two bots wrote to each other, seen from the side of the first one. PeerChat turns the
 * route's parameters into ids, names and colors, and Conversation loads the history for these ids
 * and picks a spinner, an error with a retry, an empty notice or the list. Each Entry in the list
 * is placed and colored by its direction, and its images and files are drawn by Attachment.
 * Artifacts are requested under botId, whichever of the two sent them.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { isInlineImageBlock } from '@wemblix/client/artifacts';
import { botActivityColor, nameColor } from '@wemblix/client/avatars';
import { displayName } from '@wemblix/client/server';
import type { PeerMessage } from '@wemblix/client/thread';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { router, Stack, useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useMobileTokens, useTheme, useThemedStyles } from '../appearance/theme';
import { downloadMobileArtifact, useShareSheet } from '../artifacts/shareArtifact';
import { ChatMarkdown } from '../markdown/chatMarkdown';
import { useScreenReader } from '../platform/screenReader';
import { NativeActionButton } from '../ui/actionButton';
import { showFailure } from '../ui/failureAlert';
import { HEADER_TITLE_MAX_FONT_SCALE } from '../ui/glass';
import { leadingHeaderEdge } from '../ui/headerButtons';
import { useLeaveScreen } from '../ui/leaveScreen';
import { SheetCloseButton } from '../ui/sheet';
import { skipUnchangedRows } from '../ui/unchangedRows';
import { InlineImageAttachment } from './cards/inlineImage';
import { usePeerHistory } from './peerHistory';
import { MessageTimestamp } from './timeMarks';

/**
 * The color is ready for use as a text color: PeerChat has already adapted it to the theme.
 */
interface Speaker {
  name: string;
  color: string;
}
/**
 * The two ids are not interchangeable: botId is the bot whose history is loaded, and peerBotId
 * selects one conversation from it.
 */
interface PeerChatProps {
  botId: string;
  peerBotId: string;
  bot: Speaker;
  peer: Speaker;
}

/** The messages between two bots as a read-only chat. */
export function PeerChat() {
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const params = useLocalSearchParams<Record<string, string>>();
  // A missing id becomes an empty string, with which usePeerHistory stays disabled and sends no
  // request.
  const { botId = '', peerBotId = '', botName, peerBotName, botColor, peerBotColor } = params;
  // Builds a speaker from optional parameters. Without a color, the name is drawn in the normal
  // text color.
  const speaker = (id: string, name?: string, color?: string): Speaker => ({
    name: displayName(name, t('Bot')),
    color: color ? nameColor(botActivityColor(id, color), tokens) : tokens.foreground,
  });
  // The key remounts the conversation if either id changes. This is needed because usePeerHistory
  // creates its page loader once, for the first botId: without the key, it would go on loading the
  // previous bot's pages.
  return (
    <Conversation
      key={`${botId} ${peerBotId}`}
      botId={botId}
      peerBotId={peerBotId}
      bot={speaker(botId, botName, botColor)}
      peer={speaker(peerBotId, peerBotName, peerBotColor)}
    />
  );
}

function Conversation({ botId, peerBotId, bot, ...props }: PeerChatProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const sides = useSideInsets();
  const { bottom } = useSafeAreaInsets();
  const leave = useLeaveScreen();
  const isHeard = useScreenReader();
  const { data: history, error, loading, reload } = usePeerHistory(botId, peerBotId);
  // Can be undefined even after loading, if the bots never wrote to each other. A missing history
  // means not loaded, a missing conversation means empty, and the two are shown differently.
  const conversation = history?.conversation;
  // The name from the loaded conversation replaces the one from the route, while the color stays.
  const peer = conversation
    ? { ...props.peer, name: displayName(conversation.peerBotName, t('Bot')) }
    : props.peer;
  // The spinner and the error both require a missing history, so messages at hand stay visible
  // during a reload. A retry after a failure brings back the spinner, as loading hides the error.
  // The list is copied before reversing, since reverse would change the loaded history itself. In
  // the inverted list, the number in a row's key counts from the oldest message: the latest of 3
  // has index 0 and number 3, and when a fourth arrives, it moves to index 1 and keeps 4 - 1 = 3.
  return (
    <View style={[styles.screen, sides, { paddingBottom: bottom }]}>
      <Stack.Screen
        options={{
          ...leadingHeaderEdge,
          headerBackVisible: false,
          // Takes the place of the back button, which is hidden above.
          headerLeft: () => <SheetCloseButton onPress={leave} />,
          headerTitleAlign: 'center',
          // Uses the peer from above, so the header follows once the loaded name is known.
          headerTitle: () => <Title bot={bot} peer={peer} />,
        }}
      />
      {!history && (loading || !error) && <ActivityIndicator style={styles.middle} />}
      {!history && error && !loading && (
        <View style={styles.middle}>
          <Text style={styles.hint}>{t('Could not load this chat.')}</Text>
          <NativeActionButton
            variant="text"
            fill={false}
            label={t('Try again')}
            style={{ alignSelf: 'center' }}
            onPress={() => void reload()}
          />
        </View>
      )}
      {history && !conversation && (
        <View style={styles.middle}>
          <Text style={styles.hint}>{t('No messages yet')}</Text>
        </View>
      )}
      {conversation && (
        // The inverted list starts at the latest message. With a screen reader, it starts at the first.
        <FlatList
          {...skipUnchangedRows}
          key={String(isHeard)}
          inverted={!isHeard}
          data={isHeard ? conversation.messages : [...conversation.messages].reverse()}
          keyExtractor={({ messageId }, index) =>
            `${messageId} ${conversation.messages.length - index}`
          }
          renderItem={({ item }) => (
            <Entry message={item} botId={botId} speaker={item.direction === 'sent' ? bot : peer} />
          )}
          contentContainerStyle={styles.messages}
        />
      )}
    </View>
  );
}

/**
 * Long names shrink and are cut off within the limited width, while the arrows keep their size.
 */
function Title({ bot, peer }: Pick<PeerChatProps, 'bot' | 'peer'>) {
  const styles = useThemedStyles(createStyles);
  return (
    <View style={styles.title}>
      <Name {...bot} />
      <Text maxFontSizeMultiplier={HEADER_TITLE_MAX_FONT_SCALE} style={styles.arrows}>
        ⇄
      </Text>
      <Name {...peer} />
    </View>
  );
}

/**
 * Serves both the header and the bubbles, so the limit on font scaling, made for the header,
 * applies to names in bubbles as well.
 */
function Name({ name, color }: Speaker) {
  const styles = useThemedStyles(createStyles);
  return (
    <Text
      numberOfLines={1}
      maxFontSizeMultiplier={HEADER_TITLE_MAX_FONT_SCALE}
      style={[styles.name, { color }]}
    >
      {name}
    </Text>
  );
}

/**
 * Here botId is not necessarily the author, who is given by speaker; it is only used to fetch
 * attachments.
 */
interface EntryProps {
  message: PeerMessage;
  botId: string;
  speaker: Speaker;
}

/**
 * Either the whole entry is one bubble, or its parts have their own. Text with a PDF shares a
 * single bubble. If a photo is added, the entry loses its bubble: the text and the PDF get one
 * each, and the photo stays bare. The name is part of the text's bubble, so that bubble appears
 * even if the text is empty.
 */
function Entry({ message, botId, speaker }: EntryProps) {
  const { tokens, appearance } = useTheme();
  const styles = useThemedStyles(createStyles);
  const isSent = message.direction === 'sent';
  const bubble = [styles.bubble, isSent && styles.sentBubble];
  // Text blocks are left out because message.text is already rendered above the attachments;
  // keeping them would show it twice. A message without blocks has no attachments.
  const attachments = message.blocks?.filter((block) => block.kind !== 'text') ?? [];
  // Images are rendered without a bubble: then the text gets a bubble of its own.
  const hasImages = attachments.some(isInlineImageBlock);
  return (
    <View style={[styles.entry, isSent && styles.sent, !hasImages && bubble]}>
      <View style={hasImages ? bubble : styles.text}>
        <Name {...speaker} />
        {message.text !== '' && (
          <ChatMarkdown palette={tokens} colorScheme={appearance}>
            {message.text}
          </ChatMarkdown>
        )}
      </View>
      {attachments.map((block) => (
        <View key={block.artifactId} style={hasImages && !isInlineImageBlock(block) && bubble}>
          <Attachment block={block} botId={botId} />
        </View>
      ))}
      <MessageTimestamp createdAt={message.createdAt} color={tokens.mutedForeground} />
    </View>
  );
}

interface AttachmentProps {
  block: BlockOfKind<'image' | 'file'>;
  botId: string;
}

/**
 * An inline image is shown directly and opens on its own screen. Everything else becomes a button
 * that downloads the artifact and shares it.
 */
function Attachment({ block, botId }: AttachmentProps) {
  const { t } = useI18n();
  const { isDownloading, share } = useShareSheet();
  const { artifactId, mimeType } = block;
  // An empty name is replaced too, which ?? would not do. The image or button would otherwise have
  // no label.
  const name = block.name || t(block.kind === 'image' ? 'Image' : 'File');
  if (isInlineImageBlock(block))
    return (
      <InlineImageAttachment
        threadTarget={{ botId }}
        artifactId={artifactId}
        name={name}
        mimeType={mimeType}
        onOpen={() =>
          router.navigate({ pathname: '/image', params: { botId, artifactId, name, mimeType } })
        }
      />
    );
  // The download is passed as a function, so it starts within share and showFailure can report an
  // error from either step. The button ignores the promise, hence void.
  const open = () =>
    void showFailure(
      () => share(() => downloadMobileArtifact({ botId }, artifactId, name, mimeType)),
      t('Could not open file'),
    );
  return <NativeActionButton prominence="plain" label={name} busy={isDownloading} onPress={open} />;
}

/**
 * In the inverted list, the end of the content is at the top of the screen, so flex-end makes a
 * short chat begin below the header instead of at the bottom. Both bubble styles apply together
 * for sent messages, where the second only changes the background.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: tokens.background },
    middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: 24 },
    hint: { ...typeScale.secondary, textAlign: 'center', color: tokens.mutedForeground },
    title: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      maxWidth: 260,
      paddingHorizontal: 14,
      paddingVertical: 8,
      borderRadius: 999,
      backgroundColor: tokens.muted,
    },
    arrows: { ...typeScale.footnote, color: tokens.mutedForeground },
    name: {
      ...typeScale.footnote,
      flexShrink: 1,
      fontWeight: fontWeight.semibold,
    },
    messages: { flexGrow: 1, justifyContent: 'flex-end', gap: 12, padding: 16 },
    entry: { maxWidth: '85%', alignSelf: 'flex-start', alignItems: 'flex-start', gap: 8 },
    sent: { alignSelf: 'flex-end', alignItems: 'flex-end' },
    bubble: {
      alignItems: 'flex-start',
      gap: 4,
      paddingHorizontal: 14,
      paddingVertical: 10,
      borderRadius: 20,
      backgroundColor: tokens.muted,
    },
    sentBubble: { backgroundColor: tokens.accent },
    /** Without it, lists and code would stick out of the bubble on Android. */
    text: { alignSelf: 'stretch' },
  });
