/*
 * Shows the current message action sheet as a Compose bottom sheet. The host component reads the
 * sheet from the store in `actionSheet` and renders a view for it, or nothing if there is none.
 * Neither a dismissal nor a choice changes state here: both are passed to the store together with
 * the sheet they belong to, and the view goes away when the store no longer returns that sheet.
 */
import {
  Box,
  Host,
  LazyColumn,
  ListItem,
  ModalBottomSheet,
  type ModalBottomSheetRef,
  Text,
} from '@expo/ui/jetpack-compose';
import {
  background,
  clickable,
  clip,
  defaultMinSize,
  fillMaxWidth,
  padding,
  Shapes,
  selectable,
  size,
} from '@expo/ui/jetpack-compose/modifiers';
import { type Tokens, tokensForAppearance } from '@wemblix/client/appearance';
import { useEffect, useRef, useSyncExternalStore } from 'react';

import {
  dismissMessageActionSheet,
  getMessageActionSheet,
  type MessageActionSheet,
  mountMessageActionSheetHost,
  selectMessageActionSheet,
  subscribeMessageActionSheet,
} from './actionSheet';

export function AndroidMessageActionSheetHost() {
  // Runs once per mount, and whatever the function returns becomes the effect's cleanup.
  useEffect(mountMessageActionSheetHost, []);
  const sheet = useSyncExternalStore(subscribeMessageActionSheet, getMessageActionSheet);
  // Android's sheet opens only once, so that each sheet needs a view of its own.
  return sheet ? <ActionSheet key={sheet.id} sheet={sheet} /> : null;
}

function ActionSheet({ sheet }: { sheet: MessageActionSheet }) {
  const { title, colorScheme, selected } = sheet;
  // Gives the choice handler below access to the native sheet, so that the store can be handed a
  // function that hides it. The `?.` covers the case that the view is already gone.
  const modal = useRef<ModalBottomSheetRef>(null);
  // The colors follow the scheme stored with the sheet, not the theme of the screen around it.
  const tokens = tokensForAppearance(colorScheme);

  // The host takes no space in the layout, as the sheet is drawn above the screen and measured
  // against the viewport.
  return (
    <Host
      colorScheme={colorScheme}
      seedColor={tokens.primary}
      useViewportSizeMeasurement
      style={{ position: 'absolute', width: 0, height: 0 }}
    >
      <ModalBottomSheet
        ref={modal}
        skipPartiallyExpanded
        containerColor={tokens.card}
        contentColor={tokens.foreground}
        scrimColor={tokens.overlay}
        onDismissRequest={() => dismissMessageActionSheet(sheet)}
      >
        <ModalBottomSheet.DragHandle>
          <Box modifiers={[padding(0, 16, 0, 16)]}>
            <Box
              modifiers={[
                size(32, 4),
                clip(Shapes.RoundedCorner(2)),
                background(tokens.mutedForeground),
              ]}
            />
          </Box>
        </ModalBottomSheet.DragHandle>
        <LazyColumn modifiers={[fillMaxWidth()]} contentPadding={{ bottom: 24 }}>
          {title && (
            <Text
              color={tokens.foreground}
              style={{ typography: 'titleMedium' }}
              modifiers={[padding(16, 8, 16, 20)]}
            >
              {title}
            </Text>
          )}
          {sheet.actions.map(({ text }, index) => (
            <Action
              // biome-ignore lint/suspicious/noArrayIndexKey: two actions may have the same text.
              key={index}
              text={text}
              tokens={tokens}
              isSelected={selected === undefined ? undefined : index === selected}
              onPress={() =>
                void selectMessageActionSheet(sheet, index, async () => modal.current?.hide())
              }
            />
          ))}
        </LazyColumn>
      </ModalBottomSheet>
    </Host>
  );
}

interface ActionProps {
  text: string;
  tokens: Tokens;
  /** Undefined if the sheet has no current choice. */
  isSelected?: boolean;
  onPress: () => void;
}

/**
 * One row of the sheet. Without a current choice it is a plain clickable row. Otherwise it is
 * selectable: with `selected` 1 of three actions, rows 0 and 2 get false and row 1 gets true and
 * the check mark.
 */
function Action({ text, tokens, isSelected, onPress }: ActionProps) {
  return (
    <ListItem
      colors={{ containerColor: tokens.card, contentColor: tokens.foreground }}
      modifiers={[
        fillMaxWidth(),
        defaultMinSize({ minHeight: 56 }),
        isSelected === undefined ? clickable(onPress) : selectable(isSelected, onPress),
      ]}
    >
      <ListItem.HeadlineContent>
        <Text style={{ typography: 'bodyLarge' }}>{text}</Text>
      </ListItem.HeadlineContent>
      {isSelected && (
        <ListItem.TrailingContent>
          <Text color={tokens.primary}>✓</Text>
        </ListItem.TrailingContent>
      )}
    </ListItem>
  );
}
