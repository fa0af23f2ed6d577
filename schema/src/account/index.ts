// Written by "npm run index -w schema": run it after adding a name.

export { AI_CONSENT_REQUIRED, AI_DATA_DISCLOSURES, AI_DISCLOSURE_VERSION, AiConsentQuerySchema, AiConsentStatusSchema, AiDataUseSchema, AiRecipientSchema, type AiConsentQuery, type AiConsentStatus, type AiDataUse, type AiRecipient } from './aiConsent';
export { AnalyticsBotSetting, AnalyticsErrorKind, AnalyticsEvent, AnalyticsModelConnectMethod, AnalyticsScreen, AnalyticsScreenInput, AnalyticsSurface, AnalyticsTrigger } from './analytics';
export { MeSchema, SIGNUP_SURVEY_TEAM_SIZES, SIGNUP_SURVEY_USES, signupSurveyAsksTeamSize, SignupSurveySchema, signupSurveyTeamSizeLabel, type Me, type SignupSurvey, type SignupSurveyTeamSize, type SignupSurveyUse } from './me';
export { accountSecuritySchema, authCapabilitiesSchema, IDENTITY_CONFIRMATION_REQUIRED, isIdentityConfirmationRequired, isSsoIconUrl, legacyAccountSecurity, legacyAuthCapabilitiesSchema, legalLinks, MAX_SSO_ICON_URL_LENGTH, parseSsoIconUrl, runWithIdentityConfirmation, type AccountSecurity, type AuthCapabilities, type LegalLink } from './signInMethods';
export { type UsageRecord, type UsageSummary, type UsageTotals, UsageRecordSchema, UsageSummarySchema, UsageTotalsSchema } from './usage';
