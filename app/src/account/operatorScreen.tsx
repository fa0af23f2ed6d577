/*
 * Shows the operator console once the account is known to be an operator's. The console reads one
 * overview for reports and prepared environments, while the tenant and support sections get a
 * `version` that tells them to refresh. Failures of the overview and of support actions share one
 * message at the top, and its retry reloads the overview and raises that version.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { MessageKey } from '@wemblix/i18n';
import type { OperatorReport, OperatorReportKind } from '@wemblix/schema/server';
import { useIsFocused } from 'expo-router';
import { type ReactNode, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { SettingsPage } from '../settings/settingsPage';
import { closeSettingsSheet } from '../settings/settingsSheet';
import { useBusyAction } from '../ui/busyAction';
import { LoadFailure, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { SupportSection } from './supportSection';
import { TenantGroup } from './tenantGroup';

/** Statistics for operators. Links can open this screen for all users, so it closes for others. */
export function OperatorScreen() {
  const { data: me, error, reload } = useServerRead(['me'], () => rpc('me'));
  // An account that is still loading or could not be loaded is not forbidden, so the screen stays
  // open and can offer a retry.
  const isForbidden = me !== undefined && !me.isOperator;
  const isFocused = useIsFocused();
  useEffect(() => {
    // Waits for focus, so that the sheet isn't closed while the user is on another screen. The
    // effect runs again when focus returns.
    if (isForbidden && isFocused) closeSettingsSheet();
  }, [isForbidden, isFocused]);

  return (
    <SettingsPage>
      {me?.isOperator ? <Console /> : <Pending message={error} onRetry={reload} />}
    </SettingsPage>
  );
}

/**
 * Without a message the read counts as still running. Users who are no operators also see the
 * spinner until the sheet has closed.
 */
function Pending({ message, onRetry }: { message?: string; onRetry: () => Promise<void> }) {
  return message ? <LoadFailure message={message} onRetry={onRetry} /> : <ActivityIndicator />;
}

/**
 * Mounted only for operators, so nobody else's app requests the overview.
 */
function Console() {
  const { t } = useI18n();
  const overview = useServerRead(['operator/overview'], () => rpc('operator/overview'), {
    failure: t("Couldn't load the platform."),
  });
  const moving = useBusyAction();
  const [retries, setRetries] = useState(0);
  // Undefined until the overview has arrived. The sections are drawn anyway: the hours count as 0,
  // and "No reports." stays hidden, because an undefined length is not 0.
  const { data } = overview;
  // Only one message fits, and a failed action takes precedence over a failed read.
  const message = moving.error ?? overview.error;

  // The error of an action has to be cleared here, since reloading the overview doesn't touch it
  // and the message would stay. The returned promise lets the failure row follow the reload.
  const retry = () => {
    moving.setError(undefined);
    setRetries(retries + 1);
    return overview.reload();
  };
  return (
    <View style={styles.console}>
      {(message || !data) && <Pending message={message} onRetry={retry} />}
      <Section title={t('Tenants')}>
        <TenantGroup version={retries} unattributedHours={data?.unattributedHours ?? 0} />
      </Section>
      <Section title={t('Supports')}>
        <SupportSection version={retries} run={moving.runAlongside} />
      </Section>
      <Section title={t('Reports')}>
        <SettingsGroup>
          {data?.reports.map((report) => (
            <ReportRow key={`${report.kind}/${report.id}`} report={report} />
          ))}
          {data?.reports.length === 0 && <SettingsRow title={t('No reports.')} dimmed />}
        </SettingsGroup>
      </Section>
      <Section title={t('Prepared environments')}>
        <SettingsGroup>
          {data?.prepared.map(({ id, name, summary }) => (
            <SettingsRow key={id} title={name} detail={summary} />
          ))}
        </SettingsGroup>
      </Section>
    </View>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  const { native } = useTheme();
  return (
    <View style={styles.section}>
      <Text role="heading" style={[styles.heading, { color: native.label }]}>
        {title}
      </Text>
      {children}
    </View>
  );
}

/**
 * The `Record` type requires a text for each kind, so a kind added to the schema without one is a
 * type error here.
 */
const REPORT_KINDS: Readonly<Record<OperatorReportKind, MessageKey>> = {
  bug: 'Bug',
  feedback: 'Feedback',
  sign_in_failed: 'Sign-in failed',
  sign_up_failed: 'Sign-up failed',
  egress_refused: 'A connection was refused',
  rate_limit: 'A rate limit was hit',
};

function ReportRow({ report }: { report: OperatorReport }) {
  const { t } = useI18n();
  const kind = t(REPORT_KINDS[report.kind]);
  // These two have a text written by a user; all others are described by their kind.
  const isWritten = report.kind === 'bug' || report.kind === 'feedback';
  // Missing names are filtered out below, as is the `false` of an unwritten report. A bug from
  // "Garden" in "Studio" has its summary as title and "Bug · Garden · Studio" as detail; a rate
  // limit has its kind as title and "Garden · Studio" as detail.
  const origin = [report.organizationName, report.environmentName];
  return (
    <SettingsRow
      title={isWritten ? report.summary : kind}
      detail={[isWritten && kind, ...origin].filter(Boolean).join(' · ')}
    />
  );
}

const styles = StyleSheet.create({
  console: { gap: 16 },
  section: { gap: 16 },
  heading: { ...typeScale.headline, paddingStart: 16 },
});
