/*
 * Renders a message's caption and attachments. If at least one attachment is an inline image, the
 * outer view merely stacks and aligns its parts, and each part that isn't a picture gets its own
 * bubble; otherwise one bubble surrounds everything. Pictures open in a preview, audio files go to
 * AudioAttachment, and the rest become a line that opens a preview or the share sheet. The pieces
 * receive the props of the whole message, from which they take its thread, actions and colours.
 */
import { isInlineImageBlock } from '@wemblix/client/artifacts';
import { studioReceiptCaption } from '@wemblix/client/creative';
import type { AttachmentBlock } from '@wemblix/client/messages';
import { formatFileSize } from '@wemblix/client/text';
import { artifactPreviewKind, isAttachmentAudioMimeType } from '@wemblix/schema/artifacts';
import type { ReactNode } from 'react';
import { ActivityIndicator, Pressable, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { downloadMobileArtifact, useShareSheet } from '../artifacts/shareArtifact';
import { showFailure } from '../ui/failureAlert';
import { AudioAttachment } from './cards/audioAttachment';
import { InlineImageAttachment } from './cards/inlineImage';
import { MessageCaption } from './messageCaption';
import { type MessageProps, threadTargetOf } from './messageProps';
import { type Sender, SenderName, useBubble } from './messageTextCard';

interface AttachmentsBubbleProps extends MessageProps {
  caption: string;
  attachments: readonly AttachmentBlock[];
  sender?: Sender;
}

/** Files and images of a message, below its caption. */
export function AttachmentsBubble(props: AttachmentsBubbleProps) {
  const { message, attachments, sender } = props;
  const { locale } = useI18n();
  const { tokens, colorScheme, style } = useBubble(props);
  // A receipt caption replaces the given one unless it is null or undefined.
  const caption = studioReceiptCaption(message.role, message.blocks, locale) ?? props.caption;
  // The spread comes first, so these paddings and the gap override those of the shared bubble
  // style.
  const bubble = { ...style, paddingHorizontal: 14, paddingVertical: 12, gap: 8 };

  // Images are rendered without a bubble: then caption and files get bubbles of their own.
  const hasImages = attachments.some(isInlineImageBlock);
  // Without images the wrapper has no style, as the outer view is already the bubble. For a
  // caption, a photo and a PDF, this makes two bubbles, with the bare photo between them.
  const renderPart = (key: string, part: ReactNode) => (
    <View key={key} style={hasImages && bubble}>
      {part}
    </View>
  );
  // The caption part also appears for a sender without a caption, to show the name. Attachments
  // keep their order and use artifactId as key, so it must be unique within the message.
  return (
    <View
      style={
        hasImages
          ? {
              maxWidth: '100%',
              gap: 8,
              alignItems: message.role === 'user' ? 'flex-end' : 'flex-start',
            }
          : bubble
      }
    >
      {(caption !== '' || sender) &&
        renderPart(
          'caption',
          <View style={{ gap: 4 }}>
            {sender && <SenderName sender={sender} tokens={tokens} thread={props.thread} />}
            {caption !== '' && (
              <MessageCaption
                role={message.role}
                text={caption}
                tokens={tokens}
                colorScheme={colorScheme}
                streaming={message.id.startsWith('progress:')}
              />
            )}
          </View>,
        )}
      {attachments.map((block) =>
        isInlineImageBlock(block) ? (
          <Picture key={block.artifactId} {...props} block={block} />
        ) : (
          renderPart(block.artifactId, <Attachment {...props} block={block} />)
        ),
      )}
    </View>
  );
}

type AttachmentProps = MessageProps & { block: AttachmentBlock };

function Picture({ block, ...props }: AttachmentProps) {
  const { t } = useI18n();
  const { artifactId, mimeType } = block;
  // An empty name also falls back to the translated word, and the preview gets the same name as
  // the thumbnail.
  const name = block.name || t('Image');
  return (
    <InlineImageAttachment
      threadTarget={threadTargetOf(props.thread)}
      artifactId={artifactId}
      name={name}
      mimeType={mimeType}
      pressableProps={props.actionProps}
      onOpen={() => props.actions.previewImage({ artifactId, name, mimeType })}
    />
  );
}

function Attachment(props: AttachmentProps) {
  const { block, message, thread, actionProps } = props;
  const { t } = useI18n();
  const { ink } = useBubble(props);
  // The kind is checked before the MIME type, so an image block can't end up in the audio player.
  // The label takes the bubble's ink colour just for the user's own messages.
  if (block.kind === 'file' && isAttachmentAudioMimeType(block.mimeType))
    return (
      <AudioAttachment
        target={threadTargetOf(thread)}
        artifactId={block.artifactId}
        name={block.name || t('File')}
        mimeType={block.mimeType}
        labelColor={message.role === 'user' ? ink : undefined}
        pressableProps={actionProps}
      />
    );
  return <AttachmentLine {...props} />;
}

/**
 * Puts the spinner over the line of the file size, so that starting a download doesn't change the
 * height of a row that shows one.
 */
const IN_PLACE_OF_SIZE = { position: 'absolute', bottom: 0, start: 0 } as const;

/** A file with its name. A tap opens a preview, or shares the file with another app. */
function AttachmentLine({ block, ...props }: AttachmentProps) {
  const { t } = useI18n();
  const { ink, quietInk } = useBubble(props);
  const { isDownloading, share } = useShareSheet();
  const { artifactId, mimeType } = block;
  // Images that get here are those that isInlineImageBlock turned down; the others were rendered
  // by Picture.
  const isImage = block.kind === 'image';
  const name = block.name || t(isImage ? 'Image' : 'File');
  // False for images. While one downloads, a transparent space takes the place of the size and
  // makes room for the spinner.
  const size = block.kind === 'file' && formatFileSize(block.size);
  const open = () => {
    // Files with a known preview kind open inside the app. Images skip this and are always shared,
    // even if their type has a preview.
    if (!isImage && artifactPreviewKind(mimeType) !== 'none')
      return props.actions.previewFile(artifactId);
    const target = threadTargetOf(props.thread);
    // The download is passed as a function, so it starts inside showFailure, together with the
    // text for a failure. The press handler doesn't wait for the result.
    void showFailure(
      () => share(() => downloadMobileArtifact(target, artifactId, name, mimeType)),
      t(isImage ? 'Could not open image' : 'Could not open file'),
    );
  };
  // role and onPress follow the spread, so they win over the same keys in actionProps.
  return (
    <Pressable {...props.actionProps} role="button" onPress={open}>
      <Text style={{ fontSize: 15, color: ink }}>{`${isImage ? '🖼' : '📎'}\u00a0${name}`}</Text>
      {(size || isDownloading) && (
        <Text
          style={{ fontSize: 13, marginTop: 4, color: isDownloading ? 'transparent' : quietInk }}
        >
          {size || ' '}
        </Text>
      )}
      {isDownloading && <ActivityIndicator size={16} color={quietInk} style={IN_PLACE_OF_SIZE} />}
    </Pressable>
  );
}
