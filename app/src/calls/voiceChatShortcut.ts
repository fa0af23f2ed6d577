import { optionalNativeModule } from '../platform/nativeModule';

/** The system's own way to ask for a call, beside the app's icon. */
interface WembletVoiceChat {
  /** True once for each request. */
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
