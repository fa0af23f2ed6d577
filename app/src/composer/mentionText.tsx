import { type ComposerText, composerMentionSegments } from '@wemblix/client/composer';
import type { ReactNode } from 'react';
import { Text, type TextStyle } from 'react-native';

import { inOrder } from '../markdown/inOrder';

/**
 * Renders the text with colored mentions, and highlights the one that the next backspace deletes.
 */
export function mentionText(
  { text, bindings, selectedMention }: ComposerText,
  color: string,
  selectedStyle: TextStyle,
): ReactNode {
  const renderMention = (name: string, start: number) => (
    <Text style={[{ color }, start === selectedMention && selectedStyle]}>{name}</Text>
  );
  return inOrder(
    composerMentionSegments(text, bindings).map((segment) =>
      segment.binding ? renderMention(segment.text, segment.binding.start) : segment.text,
    ),
  );
}
