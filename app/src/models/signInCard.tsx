/*
 * Shows the sign-in part of a model connection. Without a ticket there is one button that starts
 * the flow; once there is a ticket, a card replaces it. The ticket's mode decides which way the
 * code travels: for 'auth-url' the user pastes a code from the browser here, otherwise the card
 * displays a code to enter on the provider's page. The components reflect the state they are
 * given, and typing, submitting and cancelling go to the controller.
 */
import { selectedModel } from '@wemblix/client/models';
import type { ModelOAuthBegin } from '@wemblix/schema/models';
import { Keyboard, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { openExternalAddress } from '../platform/externalAddress';
import { NativeActionButton } from '../ui/actionButton';
import { useCopied } from '../ui/copied';
import { exactInput } from '../ui/formField';
import { SettingsInputRow } from '../ui/settingsRows';
import type { ConnectionProps } from './useModelConnection';

/**
 * In milliseconds, so 1.6 seconds, handed to the copy hook.
 */
const COPIED_MS = 1600;
/** One more than the server accepts. Without a limit, Android silently truncates long codes. */
const CODE_MAX_LENGTH = 8193;

/** Button that starts the sign-in with the provider, followed by the instructions. */
export function ModelSignIn(connection: ConnectionProps) {
  const { controller, state, signIn, busy } = connection;
  const { t } = useI18n();
  // Has to come after useI18n, so that the same hooks run with and without a ticket.
  if (signIn.ticket) return <SignInCard {...connection} ticket={signIn.ticket} />;
  // An existing credential takes precedence over the label of the selected model. The plain text
  // is used if no model is selected or the model has no label.
  const label = state.credentialId
    ? t('Sign in again')
    : (selectedModel(state)?.oauthLabel ?? t('Sign in'));
  return (
    <NativeActionButton
      label={signIn.starting ? t('Starting…') : label}
      prominence={state.credentialId ? 'secondary' : 'primary'}
      fill
      disabled={busy}
      onPress={() => void controller.signIn.start()}
    />
  );
}

/**
 * The code field takes up to 8193 characters. A longer paste is cut there but is still one too
 * long, so the server refuses it instead of receiving a shortened code that looks complete. The
 * controller's setCode and cancel are passed without their object, so they must not rely on
 * "this".
 */
function SignInCard(props: ConnectionProps & { ticket: ModelOAuthBegin }) {
  const { ticket, controller, state, signIn } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Rounded up, so 61 seconds give 2 minutes and any positive lifetime gives at least 1. The value
  // comes from the ticket, not from a clock, and doesn't count down while the card is open.
  const minutes = Math.ceil(ticket.expiresInSeconds / 60);
  // Serves as both the link's text and its target. If opening it fails, the error is swallowed and
  // the address stays on the screen.
  const address = ticket.verificationUri;
  return (
    <View style={styles.card}>
      <Text style={styles.text}>
        {ticket.mode === 'auth-url'
          ? t('Finish signing in in your browser:')
          : t('A sign-in page opened — enter this code there:')}
      </Text>
      <Text
        role="link"
        numberOfLines={2}
        style={styles.link}
        onPress={() => void openExternalAddress(address).catch(() => {})}
      >
        {address}
      </Text>
      {ticket.mode === 'auth-url' ? (
        <>
          <Text style={styles.text}>{t('Then paste the code here.')}</Text>
          <View style={styles.field}>
            <SettingsInputRow
              {...exactInput}
              accessibilityLabel={t('Authorization code')}
              maxLength={CODE_MAX_LENGTH}
              selectTextOnFocus={state.feedback.error !== undefined}
              value={signIn.code}
              onChangeText={controller.signIn.setCode}
              onSubmitEditing={() => void controller.signIn.submitCode()}
            />
          </View>
          <NativeActionButton
            label={t('Submit')}
            disabled={!signIn.code.trim()}
            onPress={() => {
              // Removes the focus, so that the next tap selects a rejected code.
              Keyboard.dismiss();
              // The result isn't awaited here; the field above takes its error from
              // state.feedback.
              void controller.signIn.submitCode();
            }}
          />
          <Text style={styles.hint}>
            {t('Waiting for sign-in — the link expires in about {minutes} minutes.', { minutes })}
          </Text>
        </>
      ) : (
        <>
          <UserCode code={ticket.userCode} />
          <Text style={styles.hint}>
            {t('Waiting for sign-in — the code expires in about {minutes} minutes.', { minutes })}
          </Text>
        </>
      )}
      <NativeActionButton
        label={t('Cancel')}
        prominence="secondary"
        fill
        onPress={controller.signIn.cancel}
      />
    </View>
  );
}

/** The code to enter on the provider's page. */
function UserCode({ code }: { code: string }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // The copy button isn't the only way: the text is selectable, so the code can also be copied by
  // hand.
  const { isCopied, copy } = useCopied(COPIED_MS);
  return (
    <View style={styles.codeRow}>
      <Text selectable style={styles.code}>
        {code}
      </Text>
      <NativeActionButton
        label={isCopied ? t('Copied') : t('Copy')}
        prominence="secondary"
        fill={false}
        onPress={() => void copy(code)}
      />
    </View>
  );
}

/**
 * A function of the theme rather than a fixed sheet, so that useThemedStyles can supply the
 * colors.
 */
const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    card: { gap: 12, padding: 16, borderRadius: 16, backgroundColor: native.groupedCell },
    text: { fontSize: 16, color: native.label },
    link: { fontSize: 15, color: tokens.link },
    hint: { fontSize: 13, color: native.secondaryLabel },
    field: { borderRadius: 12, backgroundColor: native.page },
    codeRow: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      gap: 12,
    },
    code: {
      flexShrink: 1,
      fontFamily: 'monospace',
      fontSize: 26,
      letterSpacing: 2,
      color: native.label,
    },
  });
