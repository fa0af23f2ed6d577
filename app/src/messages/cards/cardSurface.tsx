import { messageMaxWidth } from '@wemblix/client/messages';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { type Theme, useThemedStyles } from '../../appearance/theme';
import type { MessageThread } from '../messageProps';

interface CardSurfaceProps {
  thread: MessageThread;
  /** Fills the row instead of the width of a message. */
  wide?: boolean;
  children: ReactNode;
}

/** Background of a card. Its width doesn't depend on the content. */
export function CardSurface({ thread, wide, children }: CardSurfaceProps) {
  const styles = useThemedStyles(createStyles);
  const width = wide ? '100%' : Math.min(WIDEST, messageMaxWidth(thread.columnWidth));
  return <View style={[styles.card, { width }]}>{children}</View>;
}

const WIDEST = 576;

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    card: {
      maxWidth: '100%',
      paddingHorizontal: 16,
      paddingVertical: 14,
      borderRadius: 18,
      backgroundColor: tokens.card,
    },
  });
