/*
 * Keeps one menu request in a store at module level and draws it as an overlay, with reactions in
 * a row and entries in grouped cards. Callers set the request from anywhere; the host subscribes
 * to the store and renders the menu as long as the request isn't null. Choosing an entry or
 * pressing the backdrop sets it back to null. The sheet for selecting text doesn't use this store:
 * it is driven by its props alone.
 */
import { typeScale } from '@wemblix/client/appearance';
import { messageMenuPlacement } from '@wemblix/client/messages';
import { createObservableStore } from '@wemblix/client/state';
import { useState, useSyncExternalStore } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableColumn } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { Modal } from '../ui/modal';
import { Overlay } from '../ui/overlay';
import { NativeSymbol, type SymbolName } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

export interface MessageMenuItem {
  /**
   * Serves as the React key of the entry, and the first name in a group as the key of that group.
   * Names must therefore be unique within a request.
   */
  name: string;
  text: string;
  icon: SymbolName;
  onPress: () => void;
}

export interface MessageMenuRequest {
  /** Touch position in the window. */
  anchor: { x: number; y: number };
  /**
   * If empty, the row of reactions is left out.
   */
  reactions: readonly { emoji: string; onPress: () => void }[];
  /** Each group is rendered as a card. */
  groups: readonly (readonly MessageMenuItem[])[];
}

/**
 * Holds a single request, so at most one menu is open; null means closed.
 */
const current = createObservableStore<MessageMenuRequest | null>(null);

/** Opens the context menu of a message. Replaces an open one. */
export const presentMessageMenu = (request: MessageMenuRequest): void => current.set(request);

export const closeMessageMenu = (): void => current.set(null);

/** Renders the context menu of messages above all screens. Mount it once. */
export function MessageMenuHost() {
  const request = useSyncExternalStore(current.subscribe, current.getSnapshot);
  // A request that replaces an open one keeps this `MessageMenu` mounted. The height measured
  // before then serves until the new content reports its own.
  return request && <MessageMenu request={request} />;
}

function MessageMenu({ request }: { request: MessageMenuRequest }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  // 0 stands for "not measured yet". The panel is laid out but transparent in the meantime,
  // because `onContentSizeChange` only reports a height for rendered content.
  const [menuHeight, setMenuHeight] = useState(0);
  // Runs twice for a new menu: first with height 0, then, say, with 320 once the content has
  // reported it, which gives the final position. The height is that of the whole content, even
  // where `maxHeight` makes it scroll. What remains in `place` is used as the panel's position
  // style.
  const { menuWidth, maxHeight, ...place } = messageMenuPlacement({
    ...window,
    insets,
    anchor: request.anchor,
    menuHeight,
  });
  // Closes before running the action. The other way round, an action that presents a new menu
  // would have its request cleared again at once.
  const choose = (onPress: () => void) => () => {
    closeMessageMenu();
    onPress();
  };

  // The backdrop comes before the panel, so the panel lies on top and receives the touches within
  // its bounds.
  return (
    <Overlay onRequestClose={closeMessageMenu}>
      <Pressable
        role="button"
        aria-label={t('Cancel')}
        onPress={closeMessageMenu}
        style={[StyleSheet.absoluteFill, styles.backdrop]}
      />
      <View
        role="menu"
        style={[
          styles.panel,
          place,
          { width: menuWidth, maxHeight },
          // The position depends on the height, which has to be measured first.
          menuHeight === 0 && styles.unmeasured,
        ]}
      >
        <ScrollView
          keyboardShouldPersistTaps="always"
          bounces={false}
          overScrollMode="never"
          style={{ maxHeight }}
          contentContainerStyle={styles.cards}
          onContentSizeChange={(_, height) => setMenuHeight(height)}
        >
          {request.reactions.length > 0 && (
            <View style={styles.reactions}>
              {request.reactions.map(({ emoji, onPress }) => (
                <Touchable
                  key={emoji}
                  role="button"
                  aria-label={emoji}
                  onPress={choose(onPress)}
                  style={styles.reaction}
                >
                  <Text style={styles.emoji}>{emoji}</Text>
                </Touchable>
              ))}
            </View>
          )}
          {request.groups
            .filter((items) => items.length > 0)
            .map((items) => (
              <View key={items[0]!.name} style={styles.group}>
                {items.map(({ name, text, icon, onPress }, index) => (
                  <Touchable
                    key={name}
                    role="menuitem"
                    onPress={choose(onPress)}
                    style={[styles.item, index > 0 && styles.following]}
                  >
                    <NativeSymbol android={icon} size={20} />
                    <Text style={styles.text}>{text}</Text>
                  </Touchable>
                ))}
              </View>
            ))}
        </ScrollView>
      </View>
    </Overlay>
  );
}

interface SelectTextSheetProps {
  /** The sheet is closed without a text. */
  text?: string | null;
  /**
   * Called by the Done button and by the system's request to close. The sheet has no state of its
   * own: it stays until the parent clears `text`.
   */
  onClose: () => void;
}

/** Shows a message's text for selecting parts of it. */
export function SelectTextSheet({ text, onClose }: SelectTextSheetProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { top, bottom } = useSafeAreaInsets();
  // Undefined, null and an empty text all close the sheet. The check follows the hooks, which have
  // to run on every render.
  if (!text) return null;
  return (
    <Modal animationType="slide" presentationStyle="pageSheet" onRequestClose={onClose}>
      <View
        accessibilityViewIsModal
        style={[styles.sheet, { paddingTop: top + 12, paddingBottom: bottom }]}
      >
        <View style={[styles.column, styles.sheetHead]}>
          <NativeActionButton label={t('Done')} fill={false} onPress={onClose} />
        </View>
        <ScrollView contentContainerStyle={[styles.column, styles.sheetContent]}>
          <Text selectable style={styles.sheetText}>
            {text}
          </Text>
        </ScrollView>
      </View>
    </Modal>
  );
}

/**
 * Shared by the menu and the sheet. A reaction is 44 by 44 with a radius of 22, half its side,
 * which makes it a circle.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    backdrop: { backgroundColor: tokens.overlay },
    panel: { position: 'absolute' },
    unmeasured: { opacity: 0 },
    cards: { gap: 10 },
    reactions: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      justifyContent: 'space-between',
      rowGap: 4,
      padding: 8,
      borderRadius: 28,
      backgroundColor: tokens.card,
    },
    reaction: {
      width: 44,
      height: 44,
      borderRadius: 22,
      overflow: 'hidden',
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: tokens.muted,
    },
    emoji: { fontSize: 24 },
    group: { borderRadius: 18, overflow: 'hidden', backgroundColor: tokens.card },
    item: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 14,
      paddingHorizontal: 18,
      paddingVertical: 14,
    },
    following: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: tokens.border },
    text: { flexShrink: 1, fontSize: 16, color: tokens.foreground },

    sheet: { flex: 1, backgroundColor: tokens.background },
    column: readableColumn,
    sheetHead: {
      flexDirection: 'row',
      justifyContent: 'flex-end',
      paddingHorizontal: 16,
      paddingBottom: 16,
    },
    sheetContent: { paddingHorizontal: 20, paddingBottom: 40 },
    sheetText: { ...typeScale.body, color: tokens.foreground },
  });
