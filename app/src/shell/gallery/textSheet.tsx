/*
 * Shows text fields and every text style of the app in the colors of the current theme. The three
 * fields are controlled by local state, and each style is drawn in itself with its font size and
 * line height as the text, so a change to the scale shows up here without an edit.
 */
import { typeScale } from '@wemblix/client/appearance';
import { useState } from 'react';
import { Text } from 'react-native';

import { useMobileTokens } from '../../appearance/theme';
import { ListSearchInput } from '../../ui/searchField';
import { GrowingTextInput, ProfileEditDialog } from '../../ui/textEditing';

export function TextSheet() {
  const tokens = useMobileTokens();
  // Filters nothing; it just lets the search field be typed in and cleared.
  const [query, setQuery] = useState('');
  // Starts with a blank line between two paragraphs, so the growing field opens with several
  // lines.
  const [text, setText] = useState('Answer in one sentence.\n\nNever guess.');
  // Changes when the dialog commits, not with each key.
  const [name, setName] = useState('Ada');
  return (
    <>
      <ListSearchInput query={query} setQuery={setQuery} />
      <GrowingTextInput
        label="Instructions"
        value={text}
        onChangeText={setText}
        backgroundColor={tokens.muted}
      />
      <ProfileEditDialog
        large
        label="Name"
        editLabel="Edit name"
        value={name}
        placeholder="Name"
        maxLength={80}
        onCommit={setName}
      />
      {Object.entries(typeScale).map(([style, size]) => (
        <Text key={style} style={[size, { color: tokens.foreground }]}>
          {`${style}: ${size.fontSize} on ${size.lineHeight}`}
        </Text>
      ))}
      <Text style={{ color: tokens.mutedForeground }}>Muted text</Text>
      <Text style={{ color: tokens.faintForeground }}>Faint text</Text>
    </>
  );
}
