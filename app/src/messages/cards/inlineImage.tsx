import { type ArtifactTarget, fitImageSize } from '@wemblix/client/artifacts';
import { createSerialQueue } from '@wemblix/client/state';
import { Image } from 'expo-image';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useSplitView } from '../../appearance/splitView';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import {
  imageArtifactPreview,
  knownImagePreview,
  needsImageDownload,
} from '../../artifacts/artifactCache';
import { useOnScreen } from '../../avatars/avatarVisibility';
import { chatOnScreen } from '../../chats/chatOnScreen';
import { useNearWindow } from '../../platform/nearWindow';
import { useServerReachable } from '../../server/reachability';
import type { MessageActionProps } from '../messageProps';

interface InlineImageAttachmentProps {
  /** Conversation of the image. */
  threadTarget: ArtifactTarget;
  artifactId: string;
  name: string;
  mimeType: string;
  /** Opens the image full screen. */
  onOpen: () => void;
  pressableProps?: MessageActionProps;
}

/** An inline image of a message. */
export function InlineImageAttachment(props: InlineImageAttachmentProps) {
  const { threadTarget, artifactId, mimeType } = props;
  const pictureKey = JSON.stringify([threadTarget, artifactId, mimeType]);
  return <Picture key={pictureKey} {...props} />;
}

const MAX_WIDTH = 400;
const MAX_HEIGHT = 360;

function Picture(props: InlineImageAttachmentProps) {
  const { threadTarget, artifactId, mimeType, name, onOpen, pressableProps } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { contentWidth } = useSplitView();
  const { view, preview, hasFailed, fail } = useImagePreview(props);
  const size = (preview ?? knownImagePreview(threadTarget, artifactId, mimeType))?.size;

  if (!size || hasFailed)
    return (
      <Pressable
        {...pressableProps}
        ref={view}
        role={hasFailed ? 'button' : undefined}
        onPress={hasFailed ? onOpen : undefined}
        style={[styles.surface, styles.placeholder]}
      >
        <Text style={styles.name}>{`🖼\u00a0${name}`}</Text>
        {hasFailed ? (
          <Text style={styles.hint}>{t('Tap to open')}</Text>
        ) : (
          <ActivityIndicator size="small" aria-label={t('Loading image…')} />
        )}
      </Pressable>
    );
  const widest = Math.min(MAX_WIDTH, Math.round(contentWidth * 0.68));
  return (
    <Pressable
      {...pressableProps}
      ref={view}
      role="button"
      accessibilityLabel={t('Open image {name}', { name })}
      onPress={onOpen}
      style={styles.surface}
    >
      <Image
        source={preview?.uri}
        cachePolicy="memory-disk"
        accessibilityIgnoresInvertColors
        onError={fail}
        style={fitImageSize(size, widest, MAX_HEIGHT)}
      />
    </Pressable>
  );
}

/**
 * Downloads one picture at a time, and skips those that were scrolled away meanwhile. On a slow
 * network, the others would time out before their turn, since servers send one after the other.
 */
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

/**
 * Loads the picture when it is at most one window height away. After an error, retries when the
 * server is reachable again, or when the user returns to the chat.
 */
function useImagePreview({ threadTarget, artifactId, mimeType }: InlineImageAttachmentProps) {
  const [preview, setPreview] = useState(() =>
    knownImagePreview(threadTarget, artifactId, mimeType),
  );
  const [hasFailed, setFailed] = useState(false);
  const lastReturn = useSyncExternalStore(chatOnScreen.subscribe, chatOnScreen.get);
  const isOnScreen = useOnScreen();
  const [view, isNear] = useNearWindow(isOnScreen && !preview);
  const isReachable = useServerReachable();
  const isWanted = isNear && (isReachable || !hasFailed);
  const fail = () => {
    setPreview(undefined);
    // Only a picture from an earlier visit can fail before its position is known. It is loaded
    // again, since the system may have deleted its file.
    setFailed(isNear);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the component's key contains the others.
  useEffect(() => {
    if (preview || !isWanted) return;
    let isLate = false;
    const picture = [threadTarget, artifactId, mimeType] as const;
    const load = () => (isLate ? undefined : imageArtifactPreview(...picture));
    needsImageDownload(...picture)
      .then((needsDownload) => (needsDownload ? inTurn(load) : load()))
      .then(
        (loaded) => {
          if (isLate) return;
          setPreview(loaded);
          setFailed(false);
        },
        () => {
          if (!isLate) fail();
        },
      );
    return () => {
      isLate = true;
    };
  }, [isWanted, lastReturn]);
  return { view, preview, hasFailed, fail };
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    surface: { borderRadius: 16, overflow: 'hidden', backgroundColor: tokens.muted },
    placeholder: {
      minHeight: 44,
      alignItems: 'flex-start',
      justifyContent: 'center',
      gap: 6,
      paddingHorizontal: 14,
      paddingVertical: 10,
    },
    name: { fontSize: 15, color: tokens.foreground },
    hint: { fontSize: 13, color: tokens.mutedForeground },
  });
