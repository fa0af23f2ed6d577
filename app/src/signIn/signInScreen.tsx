/*
 * Draws the sign-in page from three sources: the stored session, the mode in the route and the
 * state of one form object. SignIn loads the server address and then the session token, and with
 * that it leaves, redirects to a waiting share or renders WaysIn. WaysIn creates the form and
 * hands it down; the components below read its flags and call its methods rather than keeping
 * sign-in state themselves. Step picks the view once the server's capabilities are there. The
 * server link sits outside this flow and follows the address through its own subscription.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { PRIMARY_WEMBLET_AVATAR } from '@wemblix/client/avatars';
import { displayApiHost } from '@wemblix/client/server';
import { legalLinks } from '@wemblix/schema/account';
import { Redirect, router, useLocalSearchParams } from 'expo-router';
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, Keyboard, ScrollView, StyleSheet, Text, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { FORM_COLUMN_WIDTH } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { hasIncomingShare } from '../attachments/incomingShare';
import { LogoAvatar } from '../avatars/logoAvatar';
import { loadApiBase } from '../session/changeServer';
import {
  currentApiBase,
  isServerKnown,
  subscribeApiBase,
  usesCustomApiBase,
} from '../session/serverAddress';
import { snapshotSessionToken } from '../session/sessionToken';
import { NativeActionButton } from '../ui/actionButton';
import { useBackPress } from '../ui/backPress';
import { Leave } from '../ui/leaveScreen';
import { FormError, LoadFailure } from '../ui/settingsRows';
import { Touchable } from '../ui/touchable';
import { CodeStep } from './codeStep';
import { EmailFields } from './emailFields';
import { HAS_EXTERNAL_SIGN_IN } from './externalSignIn';
import { LegalLinks } from './legalLinks';
import { signInWithPasskey } from './passkeys';
import { useSignInForm } from './signInForm';
import { initialAuthMode } from './signInRoutes';
import { continueWithSso } from './singleSignOn';

/**
 * Taken from the hook's return value, so the components below follow its shape without a second
 * declaration.
 */
type Form = ReturnType<typeof useSignInForm>;

/**
 * Counted from the end of one check to the start of the next, so slow checks never overlap.
 */
const KEY_STORE_RETRY_MS = 1000;

export function SignIn() {
  // Undefined until the first check ends. Keeping it apart from false shows a spinner, where a
  // signed-in user would otherwise see the form flash up.
  const [hasSession, setHasSession] = useState<boolean>();
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Clearing the timer cannot stop a check that is already awaiting. This flag does, so an
    // unmounted screen neither sets state nor schedules another timer.
    let isMounted = true;
    const check = async () => {
      await loadApiBase();
      const session = await snapshotSessionToken();
      if (!isMounted) return;
      // A failed read also gives false, so the form is usable during the retries. Example: the
      // first read fails and WaysIn appears; a second later the read succeeds with a non-empty
      // token, the state turns true and the screen is left. A successful read of an empty token
      // means signed out and needs no retry if the server is known.
      setHasSession(session.ok && session.value !== '');
      // Key stores can fail for seconds. The user may still be signed in.
      if (!session.ok || !isServerKnown()) timer = setTimeout(check, KEY_STORE_RETRY_MS);
    };
    void check();
    return () => {
      isMounted = false;
      clearTimeout(timer);
    };
  }, []);

  if (hasSession) return hasIncomingShare() ? <Redirect href="/share" /> : <Leave />;
  return hasSession === undefined ? <Loading /> : <WaysIn />;
}

function Loading() {
  const { t } = useI18n();
  return (
    <View style={{ flex: 1, justifyContent: 'center' }}>
      <ActivityIndicator accessibilityLabel={t('Loading…')} />
    </View>
  );
}

function WaysIn() {
  const { mode } = useLocalSearchParams<{ mode?: string }>();
  // The route parameter may be absent and seeds the form. Later changes of mode go through
  // form.switchTo, not the route.
  const form = useSignInForm(initialAuthMode(mode));
  const styles = useThemedStyles(createStyles);
  // Undoes one step inside the screen and returns true, or returns false when there is no step to
  // undo. With mode 'up' and a code sent, a press calls switchTo('up'); in plain 'up' or 'in' mode
  // it returns false.
  useBackPress(() => {
    const { isLinkSent, isCodeSent, busy } = form;
    // Swallows the press while the code step is busy, so that the step does not vanish under a
    // running request.
    if (isCodeSent && busy) return true;
    if (isCodeSent) form.switchTo(form.mode);
    else if (isLinkSent || form.mode === 'forgot') form.switchTo('in');
    else return false;
    return true;
  });
  // The heading is a polite live region, so a screen reader on Android announces a new step.
  // useTitle is a hook called within the markup, which is allowed because it runs on every render;
  // don't make it conditional.
  return (
    <Page>
      <Mascot />
      <Text role="heading" accessibilityLiveRegion="polite" style={styles.title}>
        {useTitle(form)}
      </Text>
      <Step form={form} />
    </Page>
  );
}

const WELCOME_MS = 4800;

function Mascot() {
  const [isGreeting, setGreeting] = useState(true);
  // Runs once per mount. Mascot stays mounted while the steps change below it, so switching modes
  // does not repeat the greeting.
  useEffect(() => {
    const timer = setTimeout(() => setGreeting(false), WELCOME_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <View style={{ alignItems: 'center' }}>
      <LogoAvatar
        avatarSet={PRIMARY_WEMBLET_AVATAR.avatarSet}
        identity={PRIMARY_WEMBLET_AVATAR.name}
        color="#FF5EB1"
        shapeIndex={0}
        size={82}
        activity="idle"
        motion="live"
        welcome={isGreeting}
      />
    </View>
  );
}

function Page({ children }: { children: ReactNode }) {
  const styles = useThemedStyles(createStyles);
  const { top, bottom } = useSafeAreaInsets();
  // ServerLink stays outside the keyboard-avoiding view, so it neither scrolls with the form nor
  // moves up with the keyboard. Taps are "handled" so that a button reacts to the first tap while
  // the keyboard is open, instead of that tap just closing it.
  return (
    <View style={[styles.page, { paddingTop: top, paddingBottom: bottom }]}>
      <KeyboardAvoidingView behavior="padding" style={styles.rest}>
        <ScrollView
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode="on-drag"
          contentContainerStyle={styles.scrolled}
        >
          <View style={styles.column}>{children}</View>
        </ScrollView>
      </KeyboardAvoidingView>
      <ServerLink />
    </View>
  );
}

function useTitle({ mode, isLinkSent, isCodeSent }: Form): string {
  const { t } = useI18n();
  // Comes before the mode: with a link sent in 'forgot' mode the title is "Check your email", not
  // "Reset your password".
  if (isLinkSent || isCodeSent) return t('Check your email');
  if (mode === 'forgot') return t('Reset your password');
  return mode === 'in' ? t('Sign in to Wemblix') : t('Sign up for Wemblix');
}

function Step({ form }: { form: Form }) {
  const { t } = useI18n();
  const { options, busy, error } = form;
  // Needs no capabilities, so a failed or pending load cannot hide the way back.
  if (form.isLinkSent) return <BackToSignIn switchTo={form.switchTo} />;
  // Tested before the missing capabilities, or a failed load would look like an endless spinner
  // with no retry.
  if (options.failed)
    return (
      <View style={{ alignItems: 'center' }}>
        <LoadFailure
          message={t('Could not load sign-in options')}
          onRetry={async () => options.retry()}
        />
      </View>
    );
  if (!options.capabilities) return <ActivityIndicator accessibilityLabel={t('Loading…')} />;
  // Also comes before the code step: without password sign-in, neither the email fields nor the
  // code entry appear.
  if (!options.capabilities.passwordAuth) return <SingleSignOnOnly form={form} />;
  if (form.isCodeSent) {
    // Passing the current mode returns to the fields the user came from, as the back press does.
    const goBack = () => form.switchTo(form.mode);
    return <CodeStep busy={busy} error={error} onSubmit={form.submitCode} onBack={goBack} />;
  }
  return <EmailForm form={form} />;
}

function SingleSignOnOnly({ form }: { form: Form }) {
  const { t } = useI18n();
  // Lets a user return who has just changed the server in "forgot password" mode.
  if (form.mode === 'forgot') return <BackToSignIn switchTo={form.switchTo} />;
  // Without external sign-in the button below renders nothing, so this text explains why the page
  // offers no way in.
  const error = HAS_EXTERNAL_SIGN_IN
    ? form.error
    : t('Password sign-in is turned off on this server');
  return (
    <>
      <SingleSignOnButton form={form} prominence="primary" />
      {error && <FormError>{error}</FormError>}
    </>
  );
}

function EmailForm({ form }: { form: Form }) {
  const { t } = useI18n();
  const { mode, options, busy, error } = form;
  const { capabilities, hasPasskeys } = options;
  // The mode decides which parts appear. In 'up' these are the fields, submit, single sign-on, the
  // mode switch and the legal links; passkeys and the reset link belong to 'in'. The reset link
  // needs both the server's flag and its URL.
  return (
    <>
      <EmailFields form={form} />
      {error && <FormError>{error}</FormError>}
      <NativeActionButton
        label={useSubmitLabel(form)}
        disabled={busy}
        onPress={() => {
          // Removes the focus, so that the next tap selects a rejected password.
          Keyboard.dismiss();
          form.submit();
        }}
      />
      {mode === 'in' && hasPasskeys && (
        <NativeActionButton
          label={t('Sign in with passkey')}
          icon={{ android: 'key-outline' }}
          prominence="secondary"
          fill
          disabled={busy}
          onPress={() => form.signInThrough(signInWithPasskey)}
        />
      )}
      {mode !== 'forgot' && <SingleSignOnButton form={form} prominence="secondary" />}
      {mode === 'in' && capabilities?.passwordReset && capabilities.resetUrl && (
        <TextLink label={t('Forgot password?')} onPress={() => form.switchTo('forgot')} />
      )}
      <ModeSwitch mode={mode} switchTo={form.switchTo} />
      {mode === 'up' && <LegalLinks links={legalLinks(capabilities)} />}
    </>
  );
}

function useSubmitLabel({ mode, busy, sendsCode }: Form): string {
  const { t } = useI18n();
  // The order matters: busy hides the other labels, and sendsCode beats the mode, so 'up' with
  // sendsCode reads "Continue", not "Sign up".
  if (busy) return t('Working…');
  if (sendsCode) return t('Continue');
  if (mode === 'forgot') return t('Send reset link');
  return mode === 'in' ? t('Sign in') : t('Sign up');
}

interface SingleSignOnButtonProps {
  form: Form;
  prominence: 'primary' | 'secondary';
}

function SingleSignOnButton({ form, prominence }: SingleSignOnButtonProps) {
  const { t } = useI18n();
  const sso = form.options.capabilities?.sso;
  // Lets callers place the button without checking the build or the server first.
  if (!HAS_EXTERNAL_SIGN_IN || !sso) return null;
  // The press handler wraps continueWithSso to call it without arguments. Whatever signInThrough
  // might pass can then not end up as its mode, and the default 'sign-in' applies.
  return (
    <NativeActionButton
      label={t('Continue with {name}', { name: sso.name })}
      prominence={prominence}
      fill
      disabled={form.busy}
      onPress={() => form.signInThrough(() => continueWithSso())}
    />
  );
}

function ModeSwitch({ mode, switchTo }: Pick<Form, 'mode' | 'switchTo'>) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Resetting a password is a side path of signing in, so it offers the way back instead of a
  // choice of accounts.
  if (mode === 'forgot') return <BackToSignIn switchTo={switchTo} />;
  const isNew = mode === 'up';
  return (
    <View style={styles.footer}>
      <Text style={styles.prompt}>
        {isNew ? t('Already have an account?') : t('Don’t have an account?')}
      </Text>
      <TextLink
        label={isNew ? t('Sign in') : t('Sign up')}
        onPress={() => switchTo(isNew ? 'in' : 'up')}
      />
    </View>
  );
}

function BackToSignIn({ switchTo }: Pick<Form, 'switchTo'>) {
  const { t } = useI18n();
  return <TextLink label={t('Back to sign in')} onPress={() => switchTo('in')} />;
}

/**
 * Centres itself, because the column would otherwise stretch it.
 */
const TextLink = (props: { label: string; onPress: () => void }) => (
  <NativeActionButton variant="text" fill={false} style={{ alignSelf: 'center' }} {...props} />
);

function ServerLink() {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Renders again when the address changes, so a server picked on the other screen shows here
  // without a remount.
  const server = useSyncExternalStore(subscribeApiBase, currentApiBase);
  // Undefined for the default server. This one value then drives the label, the accessibility
  // label and the second line, so they cannot disagree.
  const host = usesCustomApiBase(server) ? displayApiHost(server) : undefined;
  const label = host ? t('Custom server') : t('Use a custom server');
  return (
    <Touchable
      role="button"
      // Always set: Android keeps the previous label if this is undefined.
      accessibilityLabel={host ? t('Custom server {host}', { host }) : label}
      onPress={() => router.navigate('/server')}
      style={styles.server}
    >
      <Text style={styles.prompt}>{label}</Text>
      {host && (
        <Text numberOfLines={1} style={styles.host}>
          {host}
        </Text>
      )}
    </Touchable>
  );
}

/**
 * The scrolled content uses flexGrow rather than flex: a short form is centred in the free space,
 * while a tall one can outgrow the view and scroll. The column fills narrow screens and stops at
 * its maximum width on wide ones.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    page: { flex: 1, backgroundColor: native.page },
    rest: { flex: 1 },
    scrolled: { flexGrow: 1, justifyContent: 'center', alignItems: 'center', padding: 24 },
    column: { width: '100%', maxWidth: FORM_COLUMN_WIDTH, gap: 16 },
    title: { ...typeScale.title, color: native.label, textAlign: 'center', marginBottom: 8 },
    footer: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      justifyContent: 'center',
      alignItems: 'center',
      columnGap: 8,
    },
    prompt: { ...typeScale.secondary, color: native.secondaryLabel },
    host: { ...typeScale.caption, fontWeight: fontWeight.medium, color: native.label },
    server: {
      alignSelf: 'center',
      alignItems: 'center',
      minHeight: 48,
      padding: 12,
      borderRadius: 12,
      overflow: 'hidden',
      justifyContent: 'center',
    },
  });
