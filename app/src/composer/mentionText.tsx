import { type ComposerText, composerMentionSegments } from '@wemblix/client/composer';
import type { ReactNode } from 'react';
import { Text, type TextStyle } from 'react-native';

import { inOrder } from '../markdown/inOrder';

/** What is written, its mentions in their colour. The one that backspace deletes next has a style too. */
export function mentionText(
  { text, bindings, selectedMention }: ComposerText,
  color: string,
  selectedStyle: TextStyle,
): ReactNode {
  const drawMention = (name: string, start: number) => (
    <Text style={[{ color }, start === selectedMention && selectedStyle]}>{name}</Text>
  );
  return inOrder(
    composerMentionSegments(text, bindings).map((segment) =>
      segment.binding ? drawMention(segment.text, segment.binding.start) : segment.text,
    ),
  );
}
