// Written by "npm run index -w schema": run it after adding a name.
import './shared/fields';

export {
  type Actor,
  ActorSchema,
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
} from './shared/baseTypes';
export { PRODUCT_NAME, PRODUCT_URL } from './shared/deploymentValues';
export { Id, IsoDate, issueTexts, validated } from './shared/fields';
export { fillMessage, MessageError, type MessageParams } from './shared/messageTemplate';
