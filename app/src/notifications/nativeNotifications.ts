import { optionalNativeModule } from '../platform/nativeModule';

/** What the device tells its user by itself. */
export interface LiveNotificationSettings {
  /** Keeps a connection of its own, and shows what bots are doing. */
  liveConnection: boolean;
  /** Replies and completed work. */
  messages: boolean;
  scheduledTasks: boolean;
  /** Questions, approvals, a computer to take over. */
  needsAttention: boolean;
}

/** The server to listen to, by whom and for which space; the custom headers are a JSON text or empty. */
type NativeSession = [
  apiBase: string,
  token: string,
  spaceId: string,
  locale: string,
  headersJson: string,
];

/**
 * The part of the app that listens for news while its screens are gone. Members that came later are
 * missing in older builds.
 */
export interface WembletNotifications {
  getSettings(): Promise<LiveNotificationSettings>;
  setSettings(settings: LiveNotificationSettings, ...session: NativeSession): Promise<void>;
  resume(...session: NativeSession): Promise<void>;
  resumeAfterMute?(...muted: [...session: NativeSession, botId: string]): Promise<void>;
  /** With `dismissAll`, every notification on display goes too. */
  stop(dismissAll: boolean): Promise<void>;
  /** No notification of this thread is shown as long as it is open. */
  setOpenThread(botId: string | null, threadId: string | null): Promise<void>;
  openSettings(): Promise<void>;
  canPostPromotedNotifications(): Promise<boolean>;
  hasPromotedSettings?(): boolean;
  openPromotedSettings(): Promise<void>;
  readonly supportsSenderAvatars?: boolean;

  /** Keeps a call alive while another app is in front; false when it does not. */
  startCall?(botName: string): Promise<boolean>;
  stopCall?(): Promise<void>;

  // The rest is only there where the device can ring for a bot.
  incomingState?(): Promise<IncomingState>;
  reportIncomingCall?(call: NativeCall & { botName: string }): void;
  /** Ends the ringing, or the call that was answered. */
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
/** What the device knows of calls, and what the user did while the app was away. */
interface IncomingState {
  /** Where the server can reach the device's call service. */
  token?: string;
  ringing?: NativeCall[];
  /** Each is told once. "end" hangs up, anything else answers. */
  actions: (NativeCall & { action: string })[];
}

/** Null in builds without it, and in the browser. */
export const nativeNotifications = (): WembletNotifications | null =>
  optionalNativeModule<WembletNotifications>('WembletNotifications');
