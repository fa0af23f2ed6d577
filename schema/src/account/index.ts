// Written by "npm run index -w schema": run it after adding a name.

export {
  AI_CONSENT_REQUIRED,
  AI_DATA_DISCLOSURES,
  AI_DISCLOSURE_VERSION,
  type AiConsentQuery,
  AiConsentQuerySchema,
  type AiConsentStatus,
  AiConsentStatusSchema,
  type AiDataUse,
  AiDataUseSchema,
  type AiRecipient,
  AiRecipientSchema,
} from './aiConsent';
export {
  AnalyticsBotSetting,
  AnalyticsErrorKind,
  AnalyticsEvent,
  AnalyticsModelConnectMethod,
  AnalyticsScreen,
  AnalyticsScreenInput,
  AnalyticsSurface,
  AnalyticsTrigger,
} from './analytics';
export {
  type Me,
  MeSchema,
  SIGNUP_SURVEY_TEAM_SIZES,
  SIGNUP_SURVEY_USES,
  type SignupSurvey,
  SignupSurveySchema,
  type SignupSurveyTeamSize,
  type SignupSurveyUse,
  signupSurveyAsksTeamSize,
  signupSurveyTeamSizeLabel,
} from './me';
export {
  type AccountSecurity,
  type AuthCapabilities,
  accountSecuritySchema,
  authCapabilitiesSchema,
  IDENTITY_CONFIRMATION_REQUIRED,
  isIdentityConfirmationRequired,
  isSsoIconUrl,
  type LegalLink,
  legacyAccountSecurity,
  legacyAuthCapabilitiesSchema,
  legalLinks,
  MAX_SSO_ICON_URL_LENGTH,
  parseSsoIconUrl,
  runWithIdentityConfirmation,
} from './signInMethods';
export {
  type UsageRecord,
  UsageRecordSchema,
  type UsageSummary,
  UsageSummarySchema,
  type UsageTotals,
  UsageTotalsSchema,
} from './usage';
