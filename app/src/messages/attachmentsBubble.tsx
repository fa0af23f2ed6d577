import type { AttachmentBlock } from '@wemblix/client/messages';
import { formatFileSize } from '@wemblix/client/text';
import { Pressable, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { MessageCaption } from './messageCaption';
import type { MessageProps } from './messageProps';
import { type Sender, SenderName, useBubble } from './messageTextCard';

interface AttachmentsBubbleProps extends MessageProps {
  caption: string;
  attachments: readonly AttachmentBlock[];
  sender?: Sender;
}

/** Files and pictures of a message, below the text that came with them. */
export function AttachmentsBubble(props: AttachmentsBubbleProps) {
  const { message, caption, attachments, sender } = props;
  const { tokens, colorScheme, style } = useBubble(props);
  return (
    <View style={[style, { paddingHorizontal: 14, paddingVertical: 12, gap: 8 }]}>
      {(caption !== '' || sender) && (
        <View style={{ gap: 4 }}>
          {sender && <SenderName sender={sender} tokens={tokens} />}
          {caption !== '' && (
            <MessageCaption
              role={message.role}
              text={caption}
              tokens={tokens}
              colorScheme={colorScheme}
              streaming={message.id.startsWith('progress:')}
            />
          )}
        </View>
      )}
      {attachments.map((block) => (
        <AttachmentLine key={block.artifactId} {...props} block={block} />
      ))}
    </View>
  );
}

/** An attachment by its name; a tap opens it. */
function AttachmentLine({ block, ...props }: MessageProps & { block: AttachmentBlock }) {
  const { t } = useI18n();
  const { ink, quietInk } = useBubble(props);
  const { artifactId, mimeType } = block;
  const isImage = block.kind === 'image';
  const name = block.name || t(isImage ? 'Image' : 'File');
  const size = block.kind === 'file' && formatFileSize(block.size);
  const open = () =>
    isImage
      ? props.actions.previewImage({ artifactId, name, mimeType })
      : props.actions.previewFile(artifactId);
  return (
    <Pressable {...props.actionProps} role="button" onPress={open}>
      <Text style={{ fontSize: 15, color: ink }}>{`${isImage ? '🖼' : '📎'} ${name}`}</Text>
      {size && <Text style={{ fontSize: 13, marginTop: 4, color: quietInk }}>{size}</Text>}
    </Pressable>
  );
}
