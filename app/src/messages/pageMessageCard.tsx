import { messageMaxWidth } from '@wemblix/client/messages';
import { View } from 'react-native';

import { PageCard } from '../pages/pageCard';
import type { CardProps } from './messageProps';

/** A page. Unlike text, it uses the full width of a message. */
export function PageMessageCard({ block, message, thread, actionProps }: CardProps<'page'>) {
  return (
    <View style={{ width: messageMaxWidth(thread.columnWidth), maxWidth: '100%' }}>
      <PageCard block={block} messageId={message.id} {...actionProps} />
    </View>
  );
}
