/*
 * The gallery screen: a scrolling page that stacks the sheets under their names, with a switch for
 * the appearance on top. The sheets come from one record, and the route parameter can narrow them
 * down to one. Changing the appearance goes through the theme module and not through local state,
 * so the sheets get their new colours from the same hooks as the rest of the app.
 */
import { typeScale } from '@wemblix/client/appearance';
import { Stack, useLocalSearchParams } from 'expo-router';
import type { ComponentType } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { READABLE_COLUMN_WIDTH, useSideInsets } from '../../appearance/insets';
import {
  setAppearancePreference,
  useAppearancePreference,
  useMobileTokens,
} from '../../appearance/theme';
import { trailingHeaderOptions } from '../../ui/headerButtons';
import { returnHome } from '../../ui/leaveScreen';
import { NativeSegmentedControl } from '../../ui/segmentedControl';
import { AvatarSheet } from './avatarSheet';
import { ButtonSheet } from './buttonSheet';
import { CardSheet } from './cardSheet';
import { ChoiceSheet } from './choiceSheet';
import { ColorSheet } from './colorSheet';
import { ComposerSheet } from './composerSheet';
import { DialogSheet } from './dialogSheet';
import { MarkdownSheet } from './markdownSheet';
import { MessageSheet } from './messageSheet';
import { PermissionSheet } from './permissionSheet';
import { QuestionSheet } from './questionSheet';
import { SettingsSheet } from './settingsSheet';
import { TextSheet } from './textSheet';

/** Add new sheets here. "/gallery?sheet=Buttons" shows a single one. */
const sheets: Record<string, ComponentType> = {
  Buttons: ButtonSheet,
  Settings: SettingsSheet,
  Choices: ChoiceSheet,
  Texts: TextSheet,
  Dialogs: DialogSheet,
  Permissions: PermissionSheet,
  Colours: ColorSheet,
  Avatars: AvatarSheet,
  Markdown: MarkdownSheet,
  Messages: MessageSheet,
  Questions: QuestionSheet,
  Cards: CardSheet,
  Composer: ComposerSheet,
};

export function Gallery() {
  const { sheet } = useLocalSearchParams<{ sheet?: string }>();
  const tokens = useMobileTokens();
  // This is the preference and not the resolved appearance, so "system" can be shown as a choice
  // of its own.
  const appearance = useAppearancePreference();
  // A missing or empty parameter keeps all sheets, in the order of the record. Otherwise the name
  // must match exactly, capitals included: "Buttons" shows one sheet, while "buttons" matches none
  // and leaves just the appearance switch.
  const shown = Object.entries(sheets).filter(([name]) => !sheet || name === sheet);
  // useSideInsets is a hook called within the markup, so no early return may be placed before this
  // point, or the order of hooks would change between renders.
  return (
    <ScrollView contentContainerStyle={[styles.page, useSideInsets()]}>
      <Stack.Screen options={{ title: 'Gallery', ...trailingHeaderOptions('Home', returnHome) }} />
      <View style={styles.column}>
        <NativeSegmentedControl
          accessibilityLabel="Appearance"
          value={appearance}
          onChange={setAppearancePreference}
          options={[
            { value: 'system', label: 'System' },
            { value: 'light', label: 'Light' },
            { value: 'dark', label: 'Dark' },
          ]}
        />
        {shown.map(([name, Sheet]) => (
          <View key={name} style={styles.sheet}>
            <Text role="heading" style={[typeScale.title, { color: tokens.foreground }]}>
              {name}
            </Text>
            <Sheet />
          </View>
        ))}
      </View>
    </ScrollView>
  );
}

/**
 * The page centres its only column. On a narrow screen the column takes the full width, and on a
 * wide one it stops at the readable maximum.
 */
const styles = StyleSheet.create({
  page: { alignItems: 'center', paddingVertical: 16 },
  column: { width: '100%', maxWidth: READABLE_COLUMN_WIDTH, paddingHorizontal: 16, gap: 32 },
  sheet: { gap: 16 },
});
