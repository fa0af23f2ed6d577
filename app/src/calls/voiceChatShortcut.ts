import { optionalNativeModule } from '../platform/nativeModule';

/** The native module behind the app icon's shortcut for calls. */
interface WembletVoiceChat {
  /** Returns true once for each use of the shortcut. */
  takePendingVoiceChat(botId: string): boolean;
  addListener(event: 'onPendingVoiceChat', listener: () => void): { remove(): void };
}
const shortcut = () => optionalNativeModule<WembletVoiceChat>('WembletVoiceChat');

export const takeShortcutVoiceChat = (botId: string): boolean =>
  shortcut()?.takePendingVoiceChat(botId) ?? false;

export function onShortcutVoiceChat(listener: () => void): () => void {
  const subscription = shortcut()?.addListener('onPendingVoiceChat', listener);
  return () => subscription?.remove();
}
