/*
 * Declares the procedures for the user's account as pairs of input and output schemas; no handler
 * code runs here. A procedure built from `oc.output` alone declares no input. Calls that change
 * consent or preferences reply with the full new state: `allow` and `revoke` return the same
 * schema as `status`, and both `preferences` procedures return the same schema as `me`, so a
 * caller can replace its copy without a second request. The onboarding steps only acknowledge the
 * call with `ok`.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { AiConsentQuerySchema, AiConsentStatusSchema } from '../account/aiConsent';
import { AnalyticsScreenInput } from '../account/analytics';
import { MeSchema, SignupSurveySchema } from '../account/me';
import { UsageRecordSchema, UsageSummarySchema } from '../account/usage';
import { BotAvatarSetSchema } from '../bots/avatarValue';
import { AvatarStyleSchema } from '../bots/bot';
import { AppLocaleSchema, SettingsScopeSchema } from '../shared/baseTypes';
import { Id, listOf, rules } from '../shared/fields';
import { TimeZoneSchema } from '../shared/timeZones';
import { ExportManifestSchema } from '../spaces/startUpBundle';
import {
  ContentReportInputSchema,
  SafetyBlockInputSchema,
  SafetyBlockSchema,
} from '../thread/reactions';
import { botInput, ok } from './replies';

/** @internal */
export const analytics = {
  screen: oc.input(AnalyticsScreenInput).output(ok),
};

/** The user's consent to sending data to AI services. @internal */
export const aiConsent = {
  status: oc.input(AiConsentQuerySchema).output(AiConsentStatusSchema),
  /** Contains scope and version of the status that the user has agreed to. */
  allow: oc
    .input(
      v.object({
        scope: v.string(),
        version: v.string(),
        keys: listOf(v.string(), 1, 200),
        settingsScope: v.optional(SettingsScopeSchema),
      }),
    )
    .output(AiConsentStatusSchema),
  /** Revokes the consent for one service, or for all if `key` is null. */
  revoke: oc.input(v.object({ key: v.nullable(v.string()) })).output(AiConsentStatusSchema),
};

/** @internal */
export const me = oc.output(MeSchema);

/** Terms of use, reported content and blocked senders. @internal */
export const safety = {
  acceptTerms: oc.output(v.object({ accepted: v.literal(true) })),
  report: oc.input(ContentReportInputSchema).output(v.object({ id: v.string() })),
  block: oc.input(SafetyBlockInputSchema).output(ok),
  unblock: oc.input(SafetyBlockInputSchema).output(ok),
  blocks: oc.output(v.object({ blocks: v.array(SafetyBlockSchema) })),
};

/**
 * The object schema runs first and drops keys it does not know, so the rule after it sees only the
 * fields declared here. An input such as { theme: 'dark' } is therefore reduced to {} and refused.
 * Only `timezone` accepts null besides a missing value; null in another field fails in the object
 * schema. A new preference added to the object is covered by the rule without further changes.
 */
const UpdatePreferencesInput = v.pipe(
  v.object({
    avatarStyle: v.optional(AvatarStyleSchema),
    botAvatarSet: v.optional(BotAvatarSetSchema),
    timezone: v.nullish(TimeZoneSchema),
    locale: v.optional(AppLocaleSchema),
    preferPersonalComputer: v.optional(v.boolean()),
  }),
  rules((preferences, refuse) => {
    // Compares with undefined instead of testing for falsy values, because false and null are real
    // changes: { preferPersonalComputer: false } and { timezone: null } both pass. `every` returns
    // true for an empty list, so {} is refused just like { locale: undefined }.
    if (Object.values(preferences).every((value) => value === undefined))
      refuse('Nothing to update');
  }),
);

/** @internal */
export const preferences = {
  update: oc.input(UpdatePreferencesInput).output(MeSchema),
  adoptTimezone: oc.input(v.object({ timezone: TimeZoneSchema })).output(MeSchema),
};

/** The sign-up survey and the introduction to a new bot. @internal */
export const onboarding = {
  signupSurvey: oc.input(SignupSurveySchema).output(ok),
  start: oc.input(botInput).output(ok),
  promptFocus: oc.input(botInput).output(ok),
  choose: oc.input(v.object({ botId: Id, optionId: v.string() })).output(ok),
  dismissFocus: oc.input(botInput).output(ok),
  appConnected: oc
    .input(
      v.object({
        botId: Id,
        threadId: v.optional(Id),
        messageId: v.optional(Id),
        provider: v.string(),
        connectorId: v.optional(v.string(), 'composio'),
      }),
    )
    .output(ok),
};

/** Usage statistics of models. @internal */
export const usage = {
  list: oc.output(v.array(UsageRecordSchema)),
  summary: oc.output(UsageSummarySchema),
};

/** @internal */
export const dataExport = {
  bot: oc.input(botInput).output(ExportManifestSchema),
  accountToken: oc.output(v.object({ token: v.string() })),
};
