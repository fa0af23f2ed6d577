/*
 * Shows a bot's question for vault data as a card in the chat and opens a sheet on which the user
 * enters it. The state of the answer comes in as `asked`; the card itself holds only whether its
 * sheet was opened. From both it derives whether the question is still pending, which decides on
 * the buttons and is passed on to the sheet. An entry goes out through `asked.submit` and a
 * dismissal through `asked.dismiss`, after which a result line takes the place of the buttons.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import {
  askDestination,
  isReservedAsk,
  plainAskTitle,
  typedAskResult,
  type VaultAskKind,
} from '@wemblix/client/messages';
import { vaultKindSymbol } from '@wemblix/client/vault';
import { type ReactNode, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { NativeActionButton } from '../../ui/actionButton';
import { AlertText } from '../../ui/alertText';
import { NativeSymbol } from '../../ui/symbol';
import { VaultItemEditor } from '../../vault/itemEditor';
import { KindTile } from '../../vault/kindTile';
import { usePrivateSheet } from '../../vault/privateSheet';
import type { CardProps } from '../messageProps';
import { CardSurface } from './cardSurface';
import { SecretAskSheet } from './secretAskSheet';
import type { TypedAsk } from './typedAsk';

/**
 * Card, result and sheet have to share one `asked` object. A second `useTypedAsk` would keep an
 * outcome of its own, and the card would not notice an answer sent from the sheet.
 */
type VaultAskProps = CardProps<'ask'> & { kind: VaultAskKind; asked: TypedAsk };

/** A bot's question for a login, a card or a contact, with a button that opens the sheet to enter it. */
export function VaultAskCard(props: VaultAskProps) {
  const { block, thread, canAnswer, canDismiss = false, actionProps, kind, asked } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Only the sheet's `onClose` resets this. An answer that arrives from elsewhere leaves it true,
  // so for a card or a contact the line below also looks at `asked.done`.
  const [isOpen, setOpen] = useState(false);
  // A login's sheet closes itself. The others are removed once the question is answered.
  const isPrivate = usePrivateSheet(isOpen && (kind === 'login' || !asked.done));
  // `canAnswer` has to be exactly true. While it is undefined, neither the buttons nor the waiting
  // text appear; with false, an unanswered question shows only the text.
  const isPending = canAnswer === true && !asked.done && !isReservedAsk(block, canDismiss);
  return (
    <CardSurface thread={thread} wide>
      <View style={styles.row}>
        <KindTile android={vaultKindSymbol(kind)} size={34} />
        <View style={styles.texts}>
          <Text {...actionProps} numberOfLines={2} style={styles.title}>
            {plainAskTitle(block.text)}
          </Text>
          <Text numberOfLines={1} style={styles.destination}>
            {askDestination(block, t)}
          </Text>
        </View>
        {asked.done && <Result {...props} />}
        {isPending && (
          <NativeActionButton
            label={t('Add')}
            prominence="secondary"
            fill={false}
            size="compact"
            disabled={asked.busy}
            style={styles.add}
            onPress={() => setOpen(true)}
          />
        )}
      </View>
      {isPending && canDismiss && (
        <NativeActionButton
          label={t('Dismiss')}
          prominence="plain"
          fill={false}
          size="compact"
          disabled={asked.busy}
          style={styles.dismiss}
          onPress={() => void asked.dismiss()}
        />
      )}
      {!asked.done && canAnswer === false && <Text style={styles.waiting}>{asked.waiting}</Text>}
      {asked.error && <AlertText style={styles.error}>{asked.error}</AlertText>}
      {isPrivate && <Sheet {...props} pending={isPending} onClose={() => setOpen(false)} />}
    </CardSurface>
  );
}

/**
 * Once the block itself is answered, `asked.outcome` is undefined and the text has to come from
 * the block. Before that, the local outcome tells what happened. A dismissal gets no checkmark.
 */
function Result({ block, asked }: VaultAskProps) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  return (
    <View style={styles.result}>
      {!asked.dismissed && (
        <NativeSymbol android="checkmark" size={14} color={tokens.mutedForeground} />
      )}
      <Text style={styles.resultText}>{typedAskResult(block, asked.outcome, t)}</Text>
    </View>
  );
}

interface SheetProps extends VaultAskProps {
  pending: boolean;
  onClose: () => void;
}

/**
 * Both editors save through `asked.submit`, not `asked.send`: it rejects while the question is
 * unanswered, so that the error reaches the open sheet and not the card behind it.
 */
function Sheet({ block, kind, asked, pending, onClose }: SheetProps): ReactNode {
  const { t } = useI18n();
  const title = plainAskTitle(block.text);
  // A login's values travel in `fields`, so `answer` stays empty. `remember` is left out when the
  // user saves to the vault; otherwise it is false, which `submit` records as
  // 'answeredWithoutSaving' for a secret.
  if (kind === 'login')
    return (
      <SecretAskSheet
        title={title}
        destination={askDestination(block, t)}
        replacedSite={block.replaces?.origin}
        loginFields={block.loginFields}
        pending={pending}
        onClose={onClose}
        onSave={(fields, saveToVault) =>
          asked.submit({ answer: '', fields, ...(!saveToVault && { remember: false }) })
        }
      />
    );
  return (
    <VaultItemEditor
      ask
      kind={kind}
      title={title}
      onClose={onClose}
      onSave={async ({ value }) => {
        // Rejects the save before anything is sent, so that a missing or empty value can't answer
        // the question with a blank text.
        if (!value) throw new Error('No value');
        await asked.submit({ answer: value });
      }}
    />
  );
}

/**
 * `texts` takes the width that the tile and the button leave, so a long title is cut instead of
 * pushing the button out.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    texts: { flex: 1, gap: 2 },
    title: { ...typeScale.cardTitle, color: tokens.foreground },
    destination: { ...typeScale.secondary, color: tokens.mutedForeground },
    add: { alignSelf: 'center', paddingHorizontal: 14 },
    dismiss: { marginTop: 8, alignSelf: 'flex-end' },
    result: { flexDirection: 'row', alignItems: 'center', gap: 4 },
    resultText: {
      ...typeScale.secondary,
      fontWeight: fontWeight.medium,
      color: tokens.mutedForeground,
    },
    waiting: { ...typeScale.caption, marginTop: 12, color: tokens.mutedForeground },
    error: { ...typeScale.caption, marginTop: 8, color: tokens.destructive },
  });
