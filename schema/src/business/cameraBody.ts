/*
 * Defines the data exchanged about a bot's camera devices: what they can do, how they are set up,
 * what they saw and heard, and the commands sent to them. Small picklists and field helpers build
 * the device, scene, event, face and diary schemas, which come together in the workspace overview.
 * The settings schema has three uses: parsed from an empty object for the defaults, whole within a
 * device, and partial within an update. The types are input types, so a field with a default is
 * optional in them even though a parsed value has it.
 */
import * as v from 'valibot';
import { Id, listOf, numberFrom, text, trimmedText, wholeNumber } from '../shared/fields';

/** WebSocket path for camera devices. */
export const CAMERA_EDGE_WS_PATH = '/api/camera/edge/ws';
/** WebSocket path for viewers. */
export const CAMERA_VIEW_WS_PATH = '/api/camera/view/ws';

/** Type of the device. */
export const CameraBodyModeSchema = v.picklist([
  'lan_ip_camera',
  'pc_webcam',
  'hybrid',
  'browser_webcam',
]);
export type CameraBodyMode = v.InferInput<typeof CameraBodyModeSchema>;

/**
 * Settings without a `listenMode` get 'ambient_diary'.
 */
export const CameraListenModeSchema = v.picklist(['wake_word', 'ambient_diary', 'always_live']);
export type CameraListenMode = v.InferInput<typeof CameraListenModeSchema>;

export const CameraVoiceChannelSchema = v.picklist(['camera', 'device']);
export type CameraVoiceChannel = v.InferInput<typeof CameraVoiceChannelSchema>;

/**
 * Stop, home and zoom share one list with the movements, so CameraPtzInputSchema fills in a speed
 * and a duration for them too.
 */
export const CameraPtzActionSchema = v.picklist([
  'left',
  'right',
  'up',
  'down',
  'stop',
  'home',
  'zoom_in',
  'zoom_out',
]);
export type CameraPtzAction = v.InferInput<typeof CameraPtzActionSchema>;

/** State of speech recognition on the device. */
export const CameraListenStateSchema = v.picklist([
  'offline',
  'privacy',
  'sleeping',
  'listening',
  'thinking',
  'speaking',
]);
export type CameraListenState = v.InferInput<typeof CameraListenStateSchema>;

export const CameraEventKindSchema = v.picklist([
  'vision',
  'transcript_user',
  'transcript_bot',
  'ambient_heard',
  'face',
  'ptz',
  'speech',
  'motion',
  'privacy',
  'note',
  'snapshot',
  'system',
]);
export type CameraEventKind = v.InferInput<typeof CameraEventKindSchema>;

/**
 * Capabilities of a device: camera (ojos), microphone (oidos), speaker (boca), pan and tilt
 * (cuello), absolute positioning, video storage (memoriaVideo) and face recognition (rostros).
 */
export const CameraCapabilitiesSchema = v.object({
  ojos: v.optional(v.boolean(), false),
  oidos: v.optional(v.boolean(), false),
  boca: v.optional(v.boolean(), false),
  cuello: v.optional(v.boolean(), false),
  cuelloAbsoluto: v.optional(v.boolean(), false),
  returnHome: v.optional(v.boolean()),
  zoomDigital: v.optional(v.boolean()),
  memoriaVideo: v.optional(v.boolean(), false),
  rostros: v.optional(v.boolean(), false),
});
/**
 * Fields may be undefined in this type. Parsing turns a missing one into false, except
 * `returnHome` and `zoomDigital`, which have no default and stay missing.
 */
export type CameraCapabilities = v.InferInput<typeof CameraCapabilitiesSchema>;

/**
 * Equals the result of parsing an empty object, and a test compares the two. A new capability with
 * a default must therefore be added here as well.
 */
export const DEFAULT_CAMERA_CAPABILITIES: CameraCapabilities = {
  ojos: false,
  oidos: false,
  boca: false,
  cuello: false,
  cuelloAbsoluto: false,
  memoriaVideo: false,
  rostros: false,
};

/**
 * Every field needs a default or must be optional, because DEFAULT_CAMERA_SETTINGS parses an empty
 * object on import and a required field would make that throw. `wakeWord` and `wakeVariants` are
 * independent: settings with only the wake word 'luna' still get the default variants around
 * 'jade'.
 */
export const CameraSettingsSchema = v.object({
  wakeWord: v.optional(trimmedText(2, 40), 'jade'),
  wakeVariants: v.optional(listOf(trimmedText(2, 40), 0, 20), [
    'jade',
    'oye jade',
    'hola jade',
    'hey jade',
    'rizu',
    'wemblet',
  ]),
  listenMode: v.optional(CameraListenModeSchema, 'ambient_diary'),
  ambientDiaryEnabled: v.optional(v.boolean(), true),
  visionAutoWatch: v.optional(v.boolean(), true),
  motionCooldownSeconds: v.optional(wholeNumber(5, 300), 25),
  sleepAfterSilenceSeconds: v.optional(wholeNumber(10, 300), 35),
  faceRecognitionEnabled: v.optional(v.boolean(), true),
  speakerVolume: v.optional(numberFrom(0, 1), 0.9),
  muted: v.optional(v.boolean(), false),
  voiceChannel: v.optional(CameraVoiceChannelSchema, 'camera'),
});
export type CameraSettings = v.InferInput<typeof CameraSettingsSchema>;

/** Defaults for devices without stored settings. */
export const DEFAULT_CAMERA_SETTINGS = v.parse(CameraSettingsSchema, {});

/** Device information. A part of the IP address is masked. */
export const CameraDeviceMetaSchema = v.object({
  model: v.optional(v.string()),
  firmware: v.optional(v.string()),
  ipRedacted: v.optional(v.string()),
  resolution: v.optional(v.string()),
  agentVersion: v.optional(v.string()),
  hasLocalWhisper: v.optional(v.boolean()),
  hasFaceModels: v.optional(v.boolean()),
});
export type CameraDeviceMeta = v.InferInput<typeof CameraDeviceMetaSchema>;

/**
 * `capabilities` and `settings` must be present but may be empty objects, which parsing fills with
 * defaults. Times are plain strings whose format isn't checked here, and `lastSeenAt` must be
 * given as null if there is none.
 */
export const CameraDeviceSummarySchema = v.object({
  id: Id,
  botId: Id,
  name: v.string(),
  bodyMode: CameraBodyModeSchema,
  capabilities: CameraCapabilitiesSchema,
  settings: CameraSettingsSchema,
  privacyMode: v.boolean(),
  online: v.boolean(),
  listenState: CameraListenStateSchema,
  lastSeenAt: v.nullable(v.string()),
  cameraMeta: CameraDeviceMetaSchema,
  createdAt: v.string(),
});
export type CameraDeviceSummary = v.InferInput<typeof CameraDeviceSummarySchema>;

/**
 * Confidence is a fraction: 0.87 is valid, 87 is not.
 */
export const CameraRecognizedFaceSchema = v.object({
  personId: v.string(),
  name: v.string(),
  confidence: numberFrom(0, 1),
  source: v.optional(v.string()),
});
export type CameraRecognizedFace = v.InferInput<typeof CameraRecognizedFaceSchema>;

const RiskLevel = v.picklist(['none', 'low', 'medium', 'high']);

/** Analysis of one frame. Positions range from 0 to 1, from the top left corner. */
export const CameraSceneAnalysisSchema = v.object({
  summary: v.string(),
  peopleCount: v.optional(wholeNumber(0), 0),
  people: v.optional(v.array(v.string()), []),
  recognizedFaces: v.optional(v.array(CameraRecognizedFaceSchema), []),
  objects: v.optional(v.array(v.string()), []),
  activity: v.optional(v.string(), ''),
  riskLevel: v.optional(RiskLevel, 'none'),
  personX: v.optional(numberFrom(0, 1), 0.5),
  personY: v.optional(numberFrom(0, 1), 0.5),
  capturedAt: v.string(),
  artifactId: v.nullish(v.string()),
});
/**
 * `summary` and `capturedAt` are enough for a valid scene. Parsing then adds peopleCount 0,
 * riskLevel 'none' and the position 0.5, 0.5, so a person in the centre can't be told from no
 * position at all. `peopleCount` isn't compared with the lengths of `people` or `recognizedFaces`.
 */
export type CameraSceneAnalysis = v.InferInput<typeof CameraSceneAnalysisSchema>;

/**
 * `deviceId` may be null but not missing. `payload` takes values of any type, so readers must
 * check what they take from it.
 */
export const CameraEventSchema = v.object({
  id: Id,
  deviceId: v.nullable(Id),
  kind: CameraEventKindSchema,
  summary: v.string(),
  payload: v.optional(v.record(v.string(), v.unknown()), {}),
  createdAt: v.string(),
});
export type CameraEvent = v.InferInput<typeof CameraEventSchema>;

/** A recognizable person who has given their consent. */
export const CameraFaceSchema = v.object({
  id: Id,
  deviceId: v.nullable(Id),
  externalPersonId: v.nullable(v.string()),
  name: v.string(),
  relation: v.nullable(v.string()),
  notes: v.nullable(v.string()),
  consentAt: v.string(),
  createdAt: v.string(),
});
/**
 * `consentAt` can't be null, unlike `relation` and `notes`, so a face without a time of consent
 * doesn't fit this type.
 */
export type CameraFace = v.InferInput<typeof CameraFaceSchema>;

/** Summary of one day of the diary. */
export const CameraDiaryDaySchema = v.object({
  date: v.string(),
  path: v.string(),
  preview: v.string(),
  updatedAt: v.string(),
});
export type CameraDiaryDay = v.InferInput<typeof CameraDiaryDaySchema>;

/**
 * `updatedAt` may be null here but not in CameraDiaryDaySchema, so a result needs a check before
 * it is used as a listed day.
 */
export const CameraDiaryReadOutputSchema = v.object({
  date: v.string(),
  path: v.string(),
  content: v.string(),
  updatedAt: v.nullable(v.string()),
});
export type CameraDiaryReadOutput = v.InferInput<typeof CameraDiaryReadOutputSchema>;

/**
 * `activeDeviceId` isn't checked against `devices`, so a lookup may find nothing. `hasLatestFrame`
 * only tells whether there is a frame; the image isn't part of this object.
 */
export const CameraWorkspaceOverviewSchema = v.object({
  botId: Id,
  botName: v.string(),
  voiceLabel: v.nullable(v.string()),
  voiceReady: v.boolean(),
  elevenLabsReady: v.optional(v.boolean()),
  activeDeviceId: v.nullable(Id),
  devices: v.array(CameraDeviceSummarySchema),
  latestScene: v.nullable(CameraSceneAnalysisSchema),
  latestFaces: v.array(CameraRecognizedFaceSchema),
  hasLatestFrame: v.boolean(),
  events: v.array(CameraEventSchema),
  faces: v.array(CameraFaceSchema),
  diaryDays: v.array(CameraDiaryDaySchema),
});
export type CameraWorkspaceOverview = v.InferInput<typeof CameraWorkspaceOverviewSchema>;

/**
 * An input with just `botId` and `name` is paired as 'lan_ip_camera'.
 */
export const CameraPairDeviceInputSchema = v.object({
  botId: Id,
  name: trimmedText(1, 80),
  bodyMode: v.optional(CameraBodyModeSchema, 'lan_ip_camera'),
});
export type CameraPairDeviceInput = v.InferInput<typeof CameraPairDeviceInputSchema>;

/** A new device, with the token and the WebSocket path for its connection. */
export const CameraPairDeviceOutputSchema = v.object({
  device: CameraDeviceSummarySchema,
  token: v.string(),
  wsPath: v.string(),
});
export type CameraPairDeviceOutput = v.InferInput<typeof CameraPairDeviceOutputSchema>;

/** A pan or tilt movement. */
export const CameraPtzInputSchema = v.object({
  botId: Id,
  deviceId: v.optional(Id),
  action: CameraPtzActionSchema,
  speed: v.optional(numberFrom(0.1, 1), 0.55),
  durationMs: v.optional(wholeNumber(120, 2000), 550),
});
/**
 * `speed` and `durationMs` may be left out; parsing sets 0.55 and 550 ms. A speed of 0 is out of
 * range, as ending a movement is an action of its own.
 */
export type CameraPtzInput = v.InferInput<typeof CameraPtzInputSchema>;

/**
 * No default is set for a missing `deviceId`, here or in the other commands where it is optional,
 * so the receiver has to choose the device.
 */
export const CameraSpeakInputSchema = v.object({
  botId: Id,
  deviceId: v.optional(Id),
  text: trimmedText(1, 600),
});
export type CameraSpeakInput = v.InferInput<typeof CameraSpeakInputSchema>;

/**
 * `question` may be missing or empty, and the receiver has to handle both.
 */
export const CameraLookInputSchema = v.object({
  botId: Id,
  deviceId: v.optional(Id),
  question: v.optional(trimmedText(0, 400)),
  saveSnapshot: v.optional(v.boolean()),
});
export type CameraLookInput = v.InferInput<typeof CameraLookInputSchema>;

/**
 * `v.partial` makes the settings optional and keeps missing ones out of the result: `{ muted: true
 * }` stays as it is. With the full schema, the same input would gain every default and could
 * overwrite stored values. `privacyMode` stands beside `settings`, as it does in the device.
 */
export const CameraSettingsUpdateInputSchema = v.object({
  botId: Id,
  deviceId: Id,
  privacyMode: v.optional(v.boolean()),
  settings: v.optional(v.partial(CameraSettingsSchema)),
});
export type CameraSettingsUpdateInput = v.InferInput<typeof CameraSettingsUpdateInputSchema>;

/** Requires the consent of the person. */
export const CameraFaceEnrollInputSchema = v.object({
  botId: Id,
  deviceId: v.optional(Id),
  name: trimmedText(1, 100),
  relation: v.optional(trimmedText(0, 120)),
  notes: v.optional(trimmedText(0, 400)),
  consent: v.literal(true),
  jpegBase64: v.optional(text(0, 4_000_000)),
});
/**
 * `consent` must be true; false is refused like a missing value. The limit of `jpegBase64` counts
 * characters, not bytes: 4,000,000 characters of base64 hold at most 3,000,000 bytes.
 */
export type CameraFaceEnrollInput = v.InferInput<typeof CameraFaceEnrollInputSchema>;
