/*
 * Renders the sheet with the options of one chat and turns each tap into a patch or a section call
 * for the parent. The sheet keeps no copy of the chat: pin state, section and bot options are
 * derived from the props at each render. Every request goes through `change`, which closes the
 * sheet after success and leaves it open with a message after a failure. Creating or renaming a
 * section first swaps the section rows for a name field, and deleting one first asks for
 * confirmation.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { chatRecord, type InboxBot, type InboxChat } from '@wemblix/client/inbox';
import { truncatePlainText } from '@wemblix/client/text';
import { canTogglePause } from '@wemblix/schema/bots';
import type { BotSection } from '@wemblix/schema/spaces';
import { useState } from 'react';
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { useSecondTapGuard } from '../ui/secondTap';
import { NativeSheet } from '../ui/sheet';
import { useCloseSheet } from '../ui/sheetClosing';
import { NativeSymbol, type SymbolName } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { type ChatPatch, confirmDeleteSection } from './chatRowActions';

/**
 * Applies twice: as the input limit of the text field and again to the trimmed name that is
 * submitted.
 */
const MAX_SECTION_NAME = 60;
/**
 * Minimum height of a row. The section list derives its maximum from it: 4.5 * 48 = 216, so a
 * change here also resizes the list.
 */
const ROW_HEIGHT = 48;

interface BotOrganizeModalProps {
  chat: InboxChat;
  /** Sections of the chat's space. */
  sections: readonly BotSection[];
  onClose: () => void;
  // These resolve when the inbox shows the change, and reject with the server's error.
  onUpdate: (patch: ChatPatch) => Promise<void>;
  onCreateSection: (name: string) => Promise<void>;
  onRenameSection: (sectionId: string, name: string) => Promise<void>;
  onDeleteSection: (sectionId: string) => Promise<void>;
}

/**
 * What the name field is open for. While the state is undefined, the rows for creating, renaming
 * and deleting a section are shown instead.
 */
type SectionEdit = 'create' | 'rename';

/** Sheet to pin, mute, pause and sort a chat. It closes after a successful change. */
export function BotOrganizeModal(props: BotOrganizeModalProps) {
  const { chat, sections, onClose, onUpdate } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { busy, error, setError, run } = useBusyAction();
  const [edit, setEdit] = useState<SectionEdit>();
  const { name, pinned, sectionId } = chatRecord(chat);
  // Undefined for an unassigned chat, and also if its section isn't among the given ones. The rows
  // to rename and delete are left out in both cases.
  const section = sections.find(({ id }) => id === sectionId);

  // Closing comes after the awaited task, so a rejection skips `onClose` and the user can try
  // again in the same sheet. The callbacks resolve only when the inbox shows the change, which
  // means that the old state isn't visible behind the closing sheet. `failure` is the text for the
  // failed action; deleting a section passes its own.
  const change = (task: () => Promise<void>, failure = t('Could not update chat')) => {
    void run(async () => {
      await task();
      onClose();
      return LEAVING;
    }, failure);
  };
  // The name field is lower than the rows that it replaces, so that the rows below move up.
  const unlessSecondTap = useSecondTapGuard(edit);
  // Patches from the rows pass the guard, because a second tap meant for a row above could
  // otherwise hit one that has just moved under the finger. Submitting a name and deleting a
  // section call `change` directly.
  const update = (patch: ChatPatch) => unlessSecondTap(() => change(() => onUpdate(patch)));
  // Also clears the message of an earlier failed action, which would otherwise stay below the new
  // name field as if it belonged to it.
  const beginEdit = (wanted: SectionEdit) => {
    setEdit(wanted);
    setError(undefined);
  };
  // The confirmation comes before `change`, so the sheet isn't busy while the question is open,
  // and declining leaves everything as it was. The section is passed in from the pressed row, so a
  // render during the question can't change which one is deleted.
  const deleteSection = async (deleted: BotSection) => {
    if (await confirmDeleteSection(deleted))
      change(() => props.onDeleteSection(deleted.id), t('Could not delete section'));
  };

  // Toggles send the opposite of the state that is shown: a pinned chat offers "Unpin" and sends
  // `pinned: false`. Moving to "Unassigned" sends `sectionId: null`, an explicit value that
  // differs from a patch without the field.
  return (
    <NativeSheet label={name} onClose={onClose}>
      <View style={styles.panel}>
        <Text role="heading" numberOfLines={1} style={styles.title}>
          {name}
        </Text>
        <SheetRow
          icon={pinned ? 'pin-outline' : 'pin'}
          label={pinned ? t('Unpin') : t('Pin')}
          disabled={busy}
          onPress={() => update({ pinned: !pinned })}
        />
        {chat.kind === 'bot' && <BotOptions bot={chat.bot} busy={busy} update={update} />}

        <Text style={styles.label}>{t('Move to')}</Text>
        <ScrollView nestedScrollEnabled keyboardShouldPersistTaps="handled" style={styles.sections}>
          {sections.map(({ id, name: label }) => (
            <SectionOption
              key={id}
              label={label}
              selected={id === sectionId}
              disabled={busy}
              onPress={() => update({ sectionId: id })}
            />
          ))}
          <SectionOption
            label={t('Unassigned')}
            selected={sectionId === null}
            disabled={busy}
            onPress={() => update({ sectionId: null })}
          />
        </ScrollView>
        {edit ? (
          <SectionNameField
            edit={edit}
            current={section?.name}
            busy={busy}
            onSubmit={(text) =>
              change(() =>
                edit === 'rename' && section
                  ? props.onRenameSection(section.id, text)
                  : props.onCreateSection(text),
              )
            }
          />
        ) : (
          <>
            <SheetRow
              icon="folder-outline"
              label={t('New section')}
              disabled={busy}
              onPress={() => beginEdit('create')}
            />
            {section && (
              <>
                <SheetRow
                  icon="pencil-outline"
                  label={t('Rename section')}
                  disabled={busy}
                  onPress={() => beginEdit('rename')}
                />
                <SheetRow
                  icon="trash-outline"
                  label={t('Delete section')}
                  disabled={busy}
                  destructive
                  onPress={() => deleteSection(section)}
                />
              </>
            )}
          </>
        )}

        {error && <AlertText style={styles.error}>{error}</AlertText>}
        <CancelButton onClose={onClose} />
      </View>
    </NativeSheet>
  );
}

/**
 * A component of its own, so that `useCloseSheet` runs below `NativeSheet` in the tree.
 * `BotOrganizeModal` renders that sheet and is therefore above it.
 */
function CancelButton({ onClose }: Pick<BotOrganizeModalProps, 'onClose'>) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  return (
    <NativeActionButton
      label={t('Cancel')}
      prominence="secondary"
      fill
      onPress={useCloseSheet(onClose)}
      style={styles.cancel}
    />
  );
}

/**
 * Rows that exist only for bots, as groups have neither setting here. Both use the guarded
 * `update` of the sheet. With `notifyOnFinish` true, the first row offers to silence the bot and
 * sends false.
 */
function BotOptions({
  bot,
  busy,
  update,
}: {
  bot: InboxBot;
  busy: boolean;
  update: (patch: ChatPatch) => void;
}) {
  const { t } = useI18n();
  const { notifyOnFinish } = bot;
  // Only whether a time is set matters, not which one; null and undefined both mean that the bot
  // is running. The patch carries a boolean `paused` instead of a time.
  const isPaused = Boolean(bot.pausedAt);
  return (
    <>
      <SheetRow
        icon={notifyOnFinish ? 'notifications-off-outline' : 'notifications-outline'}
        label={notifyOnFinish ? t('Silence notifications') : t('Resume notifications')}
        disabled={busy}
        onPress={() => update({ notifyOnFinish: !notifyOnFinish })}
      />
      {canTogglePause(bot) && (
        <SheetRow
          icon={isPaused ? 'play-circle-outline' : 'pause-circle-outline'}
          label={isPaused ? t('Resume') : t('Pause')}
          disabled={busy}
          onPress={() => update({ paused: !isPaused })}
        />
      )}
    </>
  );
}

interface SheetRowProps {
  icon: SymbolName;
  label: string;
  disabled: boolean;
  destructive?: boolean;
  onPress: () => void;
}

function SheetRow({ icon, label, disabled, destructive, onPress }: SheetRowProps) {
  const { native, tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // Colors the icon and the label alike. The label gets it after `styles.rowLabel`, whose own
  // color it overrides.
  const color = destructive ? tokens.destructive : native.label;
  return (
    <Touchable
      role="button"
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={[styles.row, disabled && styles.disabled]}
    >
      <View style={styles.icon}>
        <NativeSymbol android={icon} size={22} color={color} />
      </View>
      <Text style={[styles.rowLabel, { color }]}>{label}</Text>
    </Touchable>
  );
}

interface SectionOptionProps {
  label: string;
  selected: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * The current section can't be pressed, so choosing it again sends no patch. It is dimmed only
 * when `disabled` is set, not for being selected, and so stays fully legible with its checkmark.
 */
function SectionOption({ label, selected, disabled, onPress }: SectionOptionProps) {
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable
      role="button"
      accessibilityLabel={label}
      aria-selected={selected}
      disabled={disabled || selected}
      onPress={onPress}
      style={[styles.row, disabled && styles.disabled]}
    >
      <View style={styles.icon}>
        <NativeSymbol android="folder-outline" size={18} color={native.secondaryLabel} />
      </View>
      <Text numberOfLines={1} style={styles.rowLabel}>
        {label}
      </Text>
      {selected && <NativeSymbol android="checkmark" size={17} color={native.label} />}
    </Touchable>
  );
}

/**
 * Keeps the typed text to itself and hands over only the cleaned name. After a failed request the
 * field stays mounted, so the text is still there for another attempt.
 */
function SectionNameField(props: {
  edit: SectionEdit;
  /** Name of the chat's section. */
  current?: string;
  busy: boolean;
  onSubmit: (name: string) => void;
}) {
  const { edit, current, busy, onSubmit } = props;
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const isRename = edit === 'rename';
  // Read only when the field mounts. If the section gets another name while the user is typing,
  // the text isn't overwritten, but `canSubmit` compares with the new name.
  const [text, setText] = useState(isRename ? (current ?? '') : '');
  // Trimming comes first, so that leading spaces don't use up the permitted length.
  const name = truncatePlainText(text.trim(), MAX_SECTION_NAME);
  // Blank names and renames without effect are refused. With the current name "Work", the text
  // "Work " is trimmed to "Work" and can't be saved as a rename, while creating a section doesn't
  // compare names.
  const canSubmit = !busy && name !== '' && !(isRename && name === current);
  return (
    <View style={styles.editor}>
      <TextInput
        autoFocus
        accessibilityLabel={t('Section name')}
        placeholder={t('Section name')}
        placeholderTextColor={native.secondaryLabel}
        maxLength={MAX_SECTION_NAME}
        returnKeyType="done"
        value={text}
        onChangeText={setText}
        onSubmitEditing={() => {
          // The keyboard's done key doesn't go through the button, so its disabled state has to be
          // checked here again. Otherwise an empty name or a second request could be sent.
          if (canSubmit) onSubmit(name);
        }}
        style={styles.field}
      />
      <NativeActionButton
        label={isRename ? t('Save') : t('Create')}
        accessibilityLabel={isRename ? t('Save section name') : t('Create section')}
        fill={false}
        disabled={!canSubmit}
        busy={busy}
        onPress={() => onSubmit(name)}
      />
    </View>
  );
}

/**
 * Shared by all components of the sheet, each of which gets the styles for the current theme
 * through `useThemedStyles`.
 */
const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    panel: { paddingHorizontal: 16, paddingBottom: 28 },
    title: { ...typeScale.headline, color: native.label, paddingHorizontal: 8, paddingBottom: 8 },
    label: {
      ...typeScale.caption,
      fontWeight: fontWeight.semibold,
      color: native.secondaryLabel,
      paddingHorizontal: 8,
      paddingTop: 16,
      paddingBottom: 4,
    },
    // Half a row shows that the list can be scrolled.
    sections: { maxHeight: 4.5 * ROW_HEIGHT, flexGrow: 0 },
    row: {
      minHeight: ROW_HEIGHT,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 14,
      paddingHorizontal: 8,
      paddingVertical: 6,
      borderRadius: 12,
      overflow: 'hidden',
    },
    icon: { width: 22, alignItems: 'center' },
    rowLabel: { flex: 1, fontSize: 16, color: native.label },
    disabled: { opacity: 0.45 },
    editor: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingTop: 8 },
    field: {
      flex: 1,
      minWidth: 0,
      minHeight: 48,
      paddingHorizontal: 16,
      borderRadius: 12,
      fontSize: 16,
      color: native.label,
      backgroundColor: native.fillPressed,
    },
    error: { fontSize: 13, color: tokens.destructive, paddingHorizontal: 8, paddingTop: 12 },
    cancel: { marginTop: 16 },
  });
