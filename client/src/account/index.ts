export { aiDataSharingPlaceholder, aiPrivacyLinks, groupAiRecipients } from './aiDataSharing';
export {
  inspectMobilePermissions,
  MOBILE_PERMISSIONS,
  type MobilePermissionAdapters,
  type MobilePermissionItem,
  type MobilePermissionKey,
  type MobilePermissionSummary,
  type PermissionAdapter,
  type PermissionRecord,
  requestAllMobilePermissions,
} from './mobilePermissions';
export { compactCount, consumptionCost, tenantRow } from './operatorTenant';
export {
  SIGNUP_SURVEY_TEAM_SIZE_CHOICES,
  type SurveyAnswers,
  signupSurveyAnswers,
} from './signupSurvey';
