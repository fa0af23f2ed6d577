/*
 * Shows the quotable segments of a message as selectable texts in a sheet, and returns the
 * selected part. A selection in any segment goes through `select`, which cuts out, trims and
 * shortens the text and stores it as the only pending quote. The button in the header then passes
 * that quote to the parent. Closing the sheet or pressing "Cancel" just calls `onCancel`.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { TextRange } from '@wemblix/client/composer';
import { quotableMessageSegments } from '@wemblix/client/messages';
import { type ThreadMessage, truncateReplyQuote } from '@wemblix/schema/thread';
import { useState } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { PageSheet } from '../ui/pageSheet';

interface QuoteSheetProps {
  message: Pick<ThreadMessage, 'role' | 'blocks'>;
  onCancel: () => void;
  onQuote: (quote: string) => void;
}

/** Lets the user select the part of a message to quote in a reply. */
export function QuoteSheet({ message, onCancel, onQuote }: QuoteSheetProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // One quote for the whole sheet: selecting in another segment replaces it. While it is empty,
  // the "Quote" button is disabled.
  const [quote, setQuote] = useState('');
  // Takes the text of the segment along with the range, since the offsets count from the start of
  // that segment and not of the message.
  const select = (text: string, { start, end }: TextRange) => {
    // A tap elsewhere keeps the last selection.
    if (start === end) return;
    // Accepts a range in either direction: in "Meet at noon", both 5 to 12 and 12 to 5 give "at
    // noon".
    const selected = text.slice(Math.min(start, end), Math.max(start, end));
    // Trimmed first, so that surrounding blanks don't count towards the allowed length.
    setQuote(truncateReplyQuote(selected.trim()));
  };
  return (
    <PageSheet
      onRequestClose={onCancel}
      leading={<NativeActionButton label={t('Cancel')} prominence="plain" onPress={onCancel} />}
      trailing={
        <NativeActionButton
          label={t('Quote')}
          prominence={quote ? 'primary' : 'plain'}
          fill={false}
          disabled={!quote}
          onPress={() => onQuote(quote)}
        />
      }
      contentStyle={styles.texts}
    >
      <Text style={styles.hint}>{t('Select text')}</Text>
      {quotableMessageSegments(message.role, message.blocks).map((text, at) => (
        <SelectableText
          // biome-ignore lint/suspicious/noArrayIndexKey: the segments of a message never change
          key={at}
          text={text}
          onSelect={(range) => select(text, range)}
        />
      ))}
    </PageSheet>
  );
}

interface SelectableTextProps {
  text: string;
  /**
   * Also called for a mere cursor position, where start and end are equal; the receiver has to
   * ignore it.
   */
  onSelect: (range: TextRange) => void;
}

/** Read-only text: only inputs report their selection, so this one ignores changes of its text. */
function SelectableText({ text, onSelect }: SelectableTextProps) {
  const styles = useThemedStyles(createStyles);
  // The input lies exactly over an invisible copy of the text. Both use `styles.text`, so their
  // lines wrap alike and the input gets the right height without scrolling. The copy is hidden
  // from screen readers, which would otherwise read the text twice.
  return (
    <View>
      {/* Determines the height of the input. */}
      <Text aria-hidden style={[styles.text, styles.measure]}>
        {text}
      </Text>
      <TextInput
        accessibilityLabel={text}
        multiline
        scrollEnabled={false}
        showSoftInputOnFocus={false}
        autoCorrect={false}
        spellCheck={false}
        value={text}
        onSelectionChange={({ nativeEvent }) => onSelect(nativeEvent.selection)}
        style={[StyleSheet.absoluteFill, styles.text]}
      />
    </View>
  );
}

/**
 * `measure` uses opacity because the copy must keep its place in the layout; with `display:
 * 'none'` it would have no height.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    texts: { gap: 12 },
    hint: { ...typeScale.caption, color: tokens.mutedForeground },
    text: {
      ...typeScale.body,
      padding: 0,
      textAlignVertical: 'top',
      color: tokens.foreground,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
    measure: { opacity: 0 },
  });
