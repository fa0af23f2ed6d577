import { optionalNativeModule } from '../platform/nativeModule';

/** Settings of the notifications that the device creates itself. */
export interface LiveNotificationSettings {
  /** Keeps a connection open in the background and shows the activity of bots. */
  liveConnection: boolean;
  /** Replies and completed work. */
  messages: boolean;
  scheduledTasks: boolean;
  /** Questions, approvals and computers that need the user. */
  needsAttention: boolean;
}

/** Server, session and space of the native connection. `headersJson` may be empty. */
type NativeSession = [
  apiBase: string,
  token: string,
  spaceId: string,
  locale: string,
  headersJson: string,
];

/**
 * Native module that receives notifications while the app is in the background. Older builds lack
 * the optional members.
 */
export interface WembletNotifications {
  getSettings(): Promise<LiveNotificationSettings>;
  setSettings(settings: LiveNotificationSettings, ...session: NativeSession): Promise<void>;
  resume(...session: NativeSession): Promise<void>;
  resumeAfterMute?(...muted: [...session: NativeSession, botId: string]): Promise<void>;
  /** `dismissAll` also dismisses all notifications. */
  stop(dismissAll: boolean): Promise<void>;
  /** Suppresses notifications of this thread while it is open. */
  setOpenThread(botId: string | null, threadId: string | null): Promise<void>;
  openSettings(): Promise<void>;
  canPostPromotedNotifications(): Promise<boolean>;
  hasPromotedSettings?(): boolean;
  openPromotedSettings(): Promise<void>;
  readonly supportsSenderAvatars?: boolean;

  /** Keeps a call active in the background. Resolves to false if that isn't possible. */
  startCall?(botName: string): Promise<boolean>;
  stopCall?(): Promise<void>;

  // Only available on devices that support incoming calls.
  incomingState?(): Promise<IncomingState>;
  reportIncomingCall?(call: NativeCall & { botName: string }): void;
  endIncomingCall?(callId: string): void;
  finishAnswer?(callId: string, ok: boolean): Promise<void>;
  clearIncomingCalls?(): void;
  configureIncomingSession?(
    apiBase: string,
    headers: Readonly<Record<string, string>>,
  ): Promise<void>;
  addListener?(
    event: 'onIncomingCallChanged' | 'onCallHangUp',
    listener: () => void,
  ): { remove(): void };
}

interface NativeCall {
  callId: string;
  botId: string;
  expiresAt: string;
}
/** Native call state, with the user's actions while the app wasn't running. */
interface IncomingState {
  /** Token of the device's call service, for the server. */
  token?: string;
  ringing?: NativeCall[];
  /** Each is returned once. "end" hangs up, any other action answers. */
  actions: (NativeCall & { action: string })[];
}

/** Returns null in builds without the module and in browsers. */
export const nativeNotifications = (): WembletNotifications | null =>
  optionalNativeModule<WembletNotifications>('WembletNotifications');
