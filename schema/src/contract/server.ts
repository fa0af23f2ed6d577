/*
 * Declares the procedures for running a server: a health probe, the operator console, deployment
 * settings, computer providers, event logs and updates. Procedures without an input schema, such
 * as the overview and the settings reads, take no payload. A settings update answers with the same
 * schema as the matching read, so a client can replace its state with the reply. The report and
 * incident lists wrap their whole input in optional, which lets a caller omit the filter object.
 * The status filter for reports is taken from the stored report's own schema and follows it when
 * it changes, whereas resolving a report accepts just the two closing values.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  ComputerProviderSettingsSchema,
  ComputerProviderUpdateSchema,
} from '../computer/computerProviders';
import {
  DeploymentSettingsSchema,
  ServerUpdateCheckSchema,
  ServerUpdateRequestSchema,
  ServerUpdateRunSchema,
  ServerUpdateStatusSchema,
} from '../server/deployment';
import {
  AuditEventListInputSchema,
  AuditEventPageSchema,
  SecurityEventListInputSchema,
  SecurityEventSchema,
} from '../server/events';
import {
  MoveOperatorSupportSchema,
  OpenOperatorSupportSchema,
  OperatorIncidentSchema,
  OperatorOverviewSchema,
  OperatorSupportPageSchema,
  OperatorSupportSchema,
  OperatorSupportsInputSchema,
  OperatorTenantDetailSchema,
  OperatorTenantPageSchema,
  OperatorTenantsInputSchema,
  OperatorUsageInputSchema,
  OperatorUsageLogInputSchema,
  OperatorUsageLogPageSchema,
  OperatorUsageSchema,
  OrvessaAnalysisSchema,
} from '../server/operator';
import { ComputerHost } from '../shared/baseTypes';
import { Id, text, wholeNumber } from '../shared/fields';
import { StoredContentReportSchema } from '../thread/reactions';

/** @internal */
export const health = oc.output(v.object({ ok: v.literal(true), version: v.string() }));

/**
 * Input of orvessaAnalyze. The caller sends the title and summary along with the id, so the text
 * to analyze is part of the request. The bounds apply per field: a summary of 4000 characters fits
 * and one of 4001 is over the limit, so a client with longer text has to shorten it first. botName
 * and environmentName may be null or absent, and a handler must cope with either. The later
 * orvessaDecide takes a supportId, not this incidentId; the two ids are not interchangeable.
 */
const AnalyzeIncidentInput = v.object({
  incidentId: text(1, 120),
  organizationId: Id,
  title: text(1, 200),
  summary: text(1, 4000),
  botName: v.nullish(v.string()),
  environmentName: v.nullish(v.string()),
});

/** The operator console. @internal */
export const operator = {
  overview: oc.output(OperatorOverviewSchema),
  tenants: oc.input(OperatorTenantsInputSchema).output(OperatorTenantPageSchema),
  tenant: oc.input(v.object({ organizationId: Id })).output(OperatorTenantDetailSchema),
  usage: oc.input(OperatorUsageInputSchema).output(OperatorUsageSchema),
  usageLog: oc.input(OperatorUsageLogInputSchema).output(OperatorUsageLogPageSchema),
  supports: oc.input(OperatorSupportsInputSchema).output(OperatorSupportPageSchema),
  moveSupport: oc.input(MoveOperatorSupportSchema).output(OperatorSupportSchema),
  openSupport: oc.input(OpenOperatorSupportSchema).output(OperatorSupportSchema),
  contentReports: oc
    .input(v.optional(v.object({ status: v.optional(StoredContentReportSchema.entries.status) })))
    .output(v.object({ reports: v.array(StoredContentReportSchema) })),
  resolveContentReport: oc
    .input(v.object({ id: text(1, 64), status: v.picklist(['actioned', 'dismissed']) }))
    .output(StoredContentReportSchema),
  incidents: oc
    .input(v.optional(v.object({ limit: v.optional(wholeNumber(1, 100)) })))
    .output(v.array(OperatorIncidentSchema)),
  orvessaAnalyze: oc.input(AnalyzeIncidentInput).output(OrvessaAnalysisSchema),
  orvessaDecide: oc
    .input(
      v.object({
        supportId: text(1, 120),
        decision: v.picklist(['approve', 'discard']),
        note: v.optional(text(0, 1000)),
      }),
    )
    .output(OperatorSupportSchema),
};

/** Settings of a self-hosted server. @internal */
export const deployment = {
  get: oc.output(DeploymentSettingsSchema),
  update: oc
    .input(
      v.object({
        signupsEnabled: v.optional(v.boolean()),
        signupAllowlist: v.optional(v.array(v.string())),
        computerHost: v.nullish(ComputerHost),
      }),
    )
    .output(DeploymentSettingsSchema),
};

/** Providers of bot computers, for the server and for the account. @internal */
export const computerProvider = {
  get: oc.output(ComputerProviderSettingsSchema),
  update: oc.input(ComputerProviderUpdateSchema).output(ComputerProviderSettingsSchema),
  account: {
    get: oc.output(ComputerProviderSettingsSchema),
    update: oc.input(ComputerProviderUpdateSchema).output(ComputerProviderSettingsSchema),
  },
};

/** @internal */
export const security = {
  events: oc.input(SecurityEventListInputSchema).output(v.array(SecurityEventSchema)),
};

/** @internal */
export const audit = {
  events: oc.input(AuditEventListInputSchema).output(AuditEventPageSchema),
};

/** @internal */
export const updater = {
  status: oc.output(ServerUpdateStatusSchema),
  check: oc.input(ServerUpdateRequestSchema).output(ServerUpdateCheckSchema),
  apply: oc.input(ServerUpdateRequestSchema).output(ServerUpdateRunSchema),
};
