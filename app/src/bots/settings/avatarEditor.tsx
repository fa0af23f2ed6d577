/*
 * Lets the user choose a bot's avatar in a sheet, by icon set, color and shape. It keeps no choice
 * of its own: the marks are derived from `avatar`, and each tap passes a changed choice to
 * `onChange`, so the caller must hand the result back for the marks to move. Closing the sheet
 * sends nothing more, as the changes have been reported by then.
 */
import {
  type AvatarChoice,
  avatarColor,
  avatarDesign,
  isAvatarPhoto,
  plainAvatarChoice,
  WEMBLET_AVATAR_NAMES,
  withAvatarDesign,
  withDesignColor,
  withWembletSet,
} from '@wemblix/client/avatars';
import type { Bot } from '@wemblix/schema/bots';
import { BOT_COLORS } from '@wemblix/schema/shared';
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import { BotAvatar } from '../../avatars/botAvatar';
import { HeaderTextButton } from '../../ui/headerButtons';
import { MenuPicker } from '../../ui/menuPicker';
import { ownColors } from '../../ui/ownColors';
import { PageSheet } from '../../ui/pageSheet';
import { Touchable } from '../../ui/touchable';

interface AvatarEditorProps {
  /**
   * Supplies the identity for the shapes, and the color to return to when a photo is removed. The
   * current choice is in `avatar`.
   */
  bot: Bot;
  avatar: AvatarChoice;
  /**
   * Gets only the changed fields, for example just `color` when a photo is removed. The caller has
   * to merge them into the current choice, or the avatar set would be lost.
   */
  onChange: (avatar: Partial<AvatarChoice>) => void;
  onClose: () => void;
}

/**
 * Used three times in the styles, which must agree: the sheet pads by 24, a row cancels that with
 * a margin of -24, and its content is padded by 24 again. The first choice thus lines up with its
 * label.
 */
const PADDING = 24;
/**
 * The single choice of the icon set picker, which is why its key can be passed there as a constant
 * value.
 */
const WEMBLET_SET = { key: 'wemblet', label: 'Wemblet' };

export function AvatarEditor({ bot, avatar, onChange, onClose }: AvatarEditorProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // The `color` field can hold a photo instead of a color. With a photo, the sheet offers to
  // remove it and hides the shapes.
  const isPhoto = isAvatarPhoto(avatar.color);
  // Compared below with the indexes of `WEMBLET_AVATAR_NAMES`, so 2 marks the third name. Null
  // marks "Default", but only within the 'wemblet' set.
  const design = avatarDesign(avatar);
  // Draws a radio button that previews exactly the choice it reports when tapped. The label is
  // also the React key, so no two shapes may share one.
  const shape = (label: string, choice: AvatarChoice, isChosen: boolean) => (
    <Touchable
      key={label}
      role="radio"
      aria-checked={isChosen}
      accessibilityLabel={label}
      onPress={() => onChange(choice)}
      style={[styles.shape, isChosen && styles.chosen]}
    >
      {/* Animating all shapes would be slow on phones. */}
      <BotAvatar {...choice} identity={bot.id} size={36} motion={isChosen ? undefined : 'static'} />
    </Touchable>
  );
  return (
    <PageSheet
      onRequestClose={onClose}
      trailing={<HeaderTextButton label={t('Done')} edge="trailing" emphasis onPress={onClose} />}
      contentStyle={styles.content}
    >
      {isPhoto && (
        <Touchable
          role="button"
          onPress={() => onChange({ color: avatarColor(bot.color) })}
          style={styles.removePhoto}
        >
          <Text style={styles.removePhotoLabel}>{t('Remove photo')}</Text>
        </Touchable>
      )}
      <MenuPicker
        plain
        label={t('Icon set')}
        choices={[WEMBLET_SET]}
        value={WEMBLET_SET.key}
        onChange={() => onChange(withWembletSet(avatar))}
      />
      <Choices label={t('Color')} gap={10}>
        {BOT_COLORS.map((color, index) => {
          // Goes through `avatarColor`, since `avatar.color` may hold something other than a color
          // of the palette, such as a photo.
          const isChosen = avatarColor(avatar.color) === color;
          return (
            <Touchable
              key={color}
              role="radio"
              aria-checked={isChosen}
              accessibilityLabel={t('Color {number}', { number: index + 1 })}
              onPress={() => onChange(withDesignColor(avatar, color))}
              hitSlop={5}
              style={[styles.color, { backgroundColor: color }, isChosen && styles.chosenColor]}
            />
          );
        })}
      </Choices>
      {!isPhoto && (
        <Choices label={t('Shape')} gap={4}>
          {shape(
            t('Default'),
            plainAvatarChoice(avatar),
            avatar.avatarSet === 'wemblet' && design === null,
          )}
          {WEMBLET_AVATAR_NAMES.map((name, index) =>
            shape(name, withAvatarDesign(avatar, index), design === index),
          )}
        </Choices>
      )}
    </PageSheet>
  );
}

/** Row of choices that scrolls horizontally. */
function Choices({ label, gap, children }: { label: string; gap: number; children: ReactNode }) {
  const styles = useThemedStyles(createStyles);
  return (
    <View role="radiogroup" aria-label={label} style={styles.choices}>
      <Text style={styles.label}>{label}</Text>
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="always"
        showsHorizontalScrollIndicator={false}
        style={styles.bleeding}
        contentContainerStyle={[styles.bled, { gap }]}
      >
        {children}
      </ScrollView>
    </View>
  );
}

/**
 * Marking a choice must not move its neighbours. A shape therefore has a transparent border from
 * the start and stays 48 wide (36 + 2 × 4 padding + 2 × 2 border), and the border of a chosen
 * color is drawn inside its fixed 36. With a `hitSlop` of 5, a color reacts across 46, which just
 * fills the gap of 10 to the next one.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    content: { paddingHorizontal: PADDING, paddingTop: 8, gap: 16 },
    /** Rows extend to the edges of the sheet, which shows that they scroll. */
    bleeding: { marginHorizontal: -PADDING },
    bled: { paddingHorizontal: PADDING },
    removePhoto: { minHeight: 44, alignSelf: 'flex-start', justifyContent: 'center' },
    removePhotoLabel: { fontSize: 15, color: tokens.mutedForeground },
    choices: { gap: 8 },
    label: { fontSize: 14, color: tokens.mutedForeground },
    color: { ...ownColors, width: 36, height: 36, borderRadius: 18, overflow: 'hidden' },
    chosenColor: { borderWidth: 3, borderColor: tokens.foreground },
    shape: {
      ...ownColors,
      padding: 4,
      borderRadius: 14,
      borderWidth: 2,
      borderColor: 'transparent',
      overflow: 'hidden',
    },
    chosen: { borderColor: tokens.foreground },
  });
