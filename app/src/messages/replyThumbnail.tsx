/*
 * Shows a small square picture for a reply to an image message. The outer component checks that
 * the attachment can be loaded at all, and the inner one asks the artifact cache for a URI and
 * holds it in state. Until the URI arrives a muted square keeps the space, and a failure removes
 * it.
 */
import type { ReplyAttachment } from '@wemblix/client/messages';
import { Image } from 'expo-image';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';
import { imageArtifactUri } from '../artifacts/artifactCache';

export interface ReplyThumbnailProps {
  attachment?: ReplyAttachment | null;
  /** Conversation of the image. */
  threadTarget?: { botId?: string; groupId?: string };
}

/** Image of the message that is replied to. */
export function ReplyThumbnail({ attachment, threadTarget }: ReplyThumbnailProps) {
  const { artifactId, mimeType } = attachment ?? {};
  const { botId, groupId } = threadTarget ?? {};
  // Loading needs an image with an id, a type and a conversation, so a missing one means no square
  // at all.
  if (attachment?.kind !== 'image' || !artifactId || !mimeType || !(botId || groupId)) return null;
  const picture = { artifactId, mimeType, botId, groupId };
  // The key covers every prop, so another picture mounts a new Thumbnail. Otherwise the old uri or
  // hasFailed would carry over to it.
  return <Thumbnail key={JSON.stringify(picture)} {...picture} />;
}

interface ThumbnailProps {
  artifactId: string;
  mimeType: string;
  botId?: string;
  groupId?: string;
}

function Thumbnail({ artifactId, mimeType, botId = '', groupId }: ThumbnailProps) {
  const { muted } = useMobileTokens();
  const [uri, setUri] = useState<string>();
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => {
    // If both ids are set, the group wins and botId is dropped.
    const target = groupId ? { groupId } : { botId };
    imageArtifactUri(target, artifactId, mimeType).then(setUri, () => setFailed(true));
  }, [artifactId, mimeType, botId, groupId]);
  if (hasFailed) return null;
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[styles.square, { backgroundColor: muted }]}
    >
      {uri && (
        <Image
          source={uri}
          contentFit="cover"
          onError={() => setFailed(true)}
          style={styles.picture}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  square: { width: 32, height: 32, borderRadius: 6, overflow: 'hidden' },
  picture: { width: 32, height: 32 },
});
