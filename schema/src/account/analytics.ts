// Analytics events. All schemas are strict, so that no free text can be sent.
import * as v from 'valibot';
import { RUN_ERROR_KINDS, RunTriggerSchema } from '../routines/run';
import { SIGNUP_SURVEY_TEAM_SIZES, SIGNUP_SURVEY_USES } from './me';

export const AnalyticsScreen = v.picklist([
  'home',
  'chat',
  'onboarding',
  'settings',
  'integrations',
  'artifacts',
  'board',
  'computer',
  'search',
  'bot_profile',
  'routine',
  'new_bot',
]);
/**
 * The type has the same name as the schema, so a single export or import of the name covers both
 * the value and the type.
 */
export type AnalyticsScreen = v.InferInput<typeof AnalyticsScreen>;

export const AnalyticsSurface = v.picklist(['web', 'desktop', 'ios', 'android']);
export type AnalyticsSurface = v.InferInput<typeof AnalyticsSurface>;

/**
 * The entries are also spread into the `screen_viewed` event below, so a field added here becomes
 * part of that event.
 */
export const AnalyticsScreenInput = v.strictObject({
  screen: AnalyticsScreen,
  surface: AnalyticsSurface,
});
export type AnalyticsScreenInput = v.InferInput<typeof AnalyticsScreenInput>;

/**
 * Tells which setting was changed, without its value: an event can say that the instructions
 * changed, but not what they contain.
 */
export const AnalyticsBotSetting = v.picklist([
  'name',
  'description',
  'instructions',
  'avatar',
  'notifications',
  'memory',
  'voice',
  'auto_speak',
  'model',
  'thinking',
  'computer',
  'team_chat',
  'cross_space',
  'daily_check_ins',
  'fleet_management',
  'tools',
]);
export type AnalyticsBotSetting = v.InferInput<typeof AnalyticsBotSetting>;

/**
 * The same schema as for runs, so a trigger added there is accepted here at once.
 */
export const AnalyticsTrigger = RunTriggerSchema;
export type AnalyticsTrigger = v.InferInput<typeof AnalyticsTrigger>;

export const AnalyticsErrorKind = v.picklist([...RUN_ERROR_KINDS, 'other']);
export type AnalyticsErrorKind = v.InferInput<typeof AnalyticsErrorKind>;

export const AnalyticsModelConnectMethod = v.picklist(['api_key', 'oauth', 'compatible']);
export type AnalyticsModelConnectMethod = v.InferInput<typeof AnalyticsModelConnectMethod>;

/**
 * Shared by the events for the start, success and failure of connecting a model. The provider may
 * be missing; otherwise it has 1 to 64 lowercase letters, digits or hyphens and doesn't start with
 * a hyphen. So 'my-model' passes, but 'My model' is refused for its capitals and space.
 */
const modelConnect = {
  method: AnalyticsModelConnectMethod,
  provider: v.optional(v.pipe(v.string(), v.regex(/^[a-z\d][a-z\d-]{0,63}$/))),
};

/**
 * The name selects the one object to check against, so a name must not occur in two of them. An
 * extra field fails the whole event: `run_completed` with an `errorKind` is refused. The survey
 * event leaves out the reason and source of the survey, which are free text.
 */
export const AnalyticsEvent = v.variant('name', [
  v.strictObject({ name: v.picklist(['account_created', 'signed_in']) }),
  v.strictObject({ name: v.literal('screen_viewed'), ...AnalyticsScreenInput.entries }),
  v.strictObject({
    name: v.picklist(['message_sent', 'run_started', 'run_completed']),
    trigger: AnalyticsTrigger,
  }),
  v.strictObject({
    name: v.literal('run_failed'),
    trigger: AnalyticsTrigger,
    errorKind: AnalyticsErrorKind,
  }),
  v.strictObject({
    name: v.picklist(['model_connect_started', 'model_connected']),
    ...modelConnect,
  }),
  v.strictObject({
    name: v.literal('model_connect_failed'),
    ...modelConnect,
    errorKind: AnalyticsErrorKind,
  }),
  v.strictObject({ name: v.literal('bot_setting_changed'), setting: AnalyticsBotSetting }),
  v.strictObject({
    name: v.literal('signup_survey_answered'),
    skipped: v.boolean(),
    use: v.optional(v.picklist(SIGNUP_SURVEY_USES)),
    teamSize: v.optional(v.picklist(SIGNUP_SURVEY_TEAM_SIZES)),
  }),
]);
export type AnalyticsEvent = v.InferInput<typeof AnalyticsEvent>;
