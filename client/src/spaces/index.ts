export {
  type Organization,
  organizationLandingSpaceId,
  organizationOfSpace,
} from './landingSpace';
export { ACCOUNT_SETTINGS, type SettingsTarget, settingsTarget } from './settingsTarget';
