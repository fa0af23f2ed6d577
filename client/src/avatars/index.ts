export {
  beginMobileAvatarFeed,
  createLogoAvatarActivityStore,
  type LogoAvatarActivityStore,
  type LogoAvatarSnapshot,
  mobileLogoAvatarActivity,
  newMobileAvatarSnapshotRequest,
  rememberMobileAvatarSnapshot,
  syncMobileAvatarSession,
} from './avatarActivityStore';
export {
  AVATAR_BRIDGE,
  AVATAR_CLIP_POOLS,
  AVATAR_CLIPS,
  AVATAR_REST_POSE,
  type AvatarClip,
  type AvatarClipName,
  type AvatarPose,
  avatarClip,
  avatarClipPose,
  avatarEase,
  avatarTrackValue,
} from './avatarClips';
export {
  type AvatarChoice,
  avatarDesign,
  plainAvatarChoice,
  withAvatarDesign,
  withDesignColor,
  withWembletSet,
} from './avatarDesigns';
export {
  AVATAR_COMPACT_SIZE,
  AVATAR_EYE_REACH,
  AVATAR_LID_CLOSE,
  AVATAR_MOTION_UNITS,
  AVATAR_SETTLE_MS,
  AVATAR_STILL_MAX_SIZE,
  type AvatarClockState,
  type AvatarFrame,
  type AvatarLifeState,
  type AvatarMotionMode,
  type AvatarScheduleSegment,
  avatarClipPool,
  avatarClock,
  avatarFrame,
  avatarLifeState,
  avatarSchedule,
  avatarSchedulePose,
} from './avatarLife';
export {
  AVATAR_POKE_SECONDS,
  AVATAR_POKES,
  AVATAR_TYPING_DOTS,
  type AvatarPoke,
  avatarPhotoDot,
  avatarPokeFrame,
  avatarRestingBlink,
  avatarThinkingDot,
  avatarWorkingDot,
  sleepingLetterRise,
  WORKING_AVATAR_DURATIONS_MS,
  workingAvatarDuration,
  workingAvatarFrame,
} from './avatarMotion';
export {
  avatarColor,
  avatarShape,
  isAvatarPhoto,
  withAvatarColor,
  withAvatarShape,
} from './avatarParts';
export {
  type ClassicAvatarArt,
  WEMBLET_AVATAR_EYES,
  WEMBLET_AVATAR_VARIANT_COLORS,
  WEMBLET_AVATAR_VARIANT_NAMES,
  wembletAvatarArt,
  wembletAvatarVariant,
} from './classicAvatarArt';
export {
  HERITAGE_AVATAR_COLORS,
  HERITAGE_AVATAR_DESIGNS,
  HERITAGE_AVATAR_MEXICA_COUNT,
  HERITAGE_AVATAR_MOTIONS,
  HERITAGE_AVATAR_NAMES,
  type HeritageAvatarDesign,
  type HeritageAvatarLayer,
  type HeritageAvatarMotion,
  type HeritagePaint,
  heritageAvatarArt,
  heritageAvatarMotionAngle,
  heritageAvatarPaint,
  heritageAvatarVariant,
} from './heritageAvatarArt';
export { AVATAR_AT_REST, eyeState, type LiveFrame, liveFrame } from './liveFrame';
export {
  botAvatarActivity,
  initialLogoAvatarSignals,
  LOGO_AVATAR_ACTIVITIES,
  type LogoAvatarActivity,
  type LogoAvatarEvent,
  type LogoAvatarSignals,
  logoAvatarActivity,
  logoAvatarNeedsAttention,
  logoAvatarStatusActivity,
  reduceLogoAvatarSignals,
  usesLogoAvatar,
} from './logoAvatarActivity';
export {
  LOGO_AVATAR_BODY_Y,
  LOGO_AVATAR_CLOCK_SPAN_MS,
  LOGO_AVATAR_EYES,
  LOGO_AVATAR_LIGHTING,
  LOGO_AVATAR_LOOP_MS,
  LOGO_AVATAR_VIEWBOX,
  LOGO_BODY_PATH,
  LOGO_LEFT_HAND_PATH,
  LOGO_RIGHT_HAND_PATH,
  type LogoAvatarPaint,
  type LogoAvatarTraits,
  logoAvatarEyeInk,
  logoAvatarPaint,
  logoAvatarTraits,
  seededLogoAvatarColor,
} from './logoAvatarBody';
export {
  ease,
  LOGO_AVATAR_MOTION_TRACKS,
  type LogoAvatarFrame,
  logoAvatarFrame,
  phase,
  sample,
} from './logoAvatarMotion';
export {
  breathingBody,
  elementalCue,
  eyesPose,
  isPoseToRestIn,
  limbAngle,
  livelyBody,
  livelyFrame,
  movedPart,
  type PartPose,
  paddleCue,
  rippleCue,
  sleepCue,
  taskCue,
  turnedPart,
  waveCue,
  welcomingBody,
} from './logoAvatarPoses';
export {
  PRIMARY_WEMBLET_AVATAR,
  WEMBLET_AVATAR_COLORS,
  WEMBLET_AVATAR_NAMES,
} from './mascotAvatars';
export { createMascotClocks, type MascotTime } from './mascotClocks';
export { type MascotDesign, mascotDesign } from './mascotDesign';
export { withoutPaws } from './mascotFigure';
export { notificationAvatarSource, type PicturedBot } from './notificationAvatar';
export {
  avatarEyeRects,
  type EyeGeometry,
  ORGANIC_AVATAR_EYES,
  ORGANIC_AVATAR_FAMILY_COUNT,
  ORGANIC_AVATAR_HEART_FAMILY,
  ORGANIC_AVATAR_LOOKS,
  ORGANIC_AVATAR_VIEWBOX,
  organicAvatarEyeTilt,
  organicAvatarFamily,
  organicAvatarLook,
  organicAvatarPath,
  organicAvatarSampleIdentity,
} from './organicAvatarShapes';
export {
  BOT_AVATAR_COLORS,
  BOT_COLOR_LIST,
  botActivityColor,
  botEyeInk,
  botEyeTone,
  chatUserBubbleColors,
  contrastRatio,
  DEFAULT_BOT_AVATAR_COLOR,
  type PageColors,
  type PersonaColorDef,
  readableBeside,
  relativeLuminance,
  resolvePersonaColorDef,
} from './personaColors';
export {
  avatarIdentitySeed,
  shippedHash,
  shippedRandom,
} from './seededChoice';
export {
  SHIPPED_BOT_AVATAR_CENTER,
  SHIPPED_BOT_AVATAR_EYES,
  SHIPPED_BOT_AVATAR_SHAPE_KEYS,
  SHIPPED_BOT_AVATAR_SHAPES,
  SHIPPED_BOT_AVATAR_VIEWBOX,
  shippedBotAvatarShapePath,
} from './shippedAvatarShapes';
export {
  WEMBLET_TASK_PALETTE,
  wembletScreenAccent,
} from './taskPalette';
export {
  type AvatarArchetype,
  type AvatarElement,
  type AvatarPersonality,
  type BodyPose,
  type LimbMotion,
  WEMBLET_CLASSIC_PERSONALITIES,
  WEMBLET_HERITAGE_PERSONALITIES,
  wembletAvatarPersonality,
  wembletPersonalityBodyTransform,
} from './wembletAvatarPersonality';
