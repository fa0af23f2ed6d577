// Written by "npm run index -w schema": run it after adding a name.

export {
  type Actor,
  ActorSchema,
  type AppLocale,
  AppLocaleSchema,
  BOT_COLORS,
  EffectStatus,
  MemoryScope,
  RunStatus,
  SandboxKind,
  type SettingsScope,
  SettingsScopeSchema,
  type SpaceSetting,
  SpaceSettingSchema,
  settingsScopeInput,
  type ThinkingLevel,
  ThinkingLevelSchema,
} from './baseTypes';
export {
  CODE_HOST_DOMAIN,
  CREATIVE_APP_DIRECTORY_URL,
  IOS_APP_STORE_URL,
  OLLAMA_CLOUD_BASE_URL,
  PRODUCT_NAME,
  PRODUCT_URL,
  SAMPLE_API_URL,
  SAMPLE_PLUGIN_URL,
  SAMPLE_SITE_URL,
  TREG_MCP_URL,
} from './deploymentValues';
export { Id, IsoDate, issueTexts, validated } from './fields';
export { fillMessage, MessageError, type MessageParams } from './messageTemplate';
export {
  ipVersion,
  isCloudMetadataAddress,
  isCloudMetadataHost,
  isInternalHostname,
  isLinkLocalAddress,
  isLocalhostOrLoopbackIp,
  isLoopbackAddress,
  isLoopbackHost,
  isNonPublicAddress,
  isPrivateNetworkAddress,
  isPrivateNetworkHost,
  normalizeHost,
  secureHttpOrigin,
} from './networkAddress';
export { droppedTableHtmlText } from './tableHtmlText';
export { isValidTimeZone, type TimeZone, TimeZoneSchema } from './timeZones';
export { MAX_PUBLIC_URL_LENGTH, publicHttpsUrl } from './webAddress';
