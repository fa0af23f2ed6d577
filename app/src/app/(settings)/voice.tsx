export { VoiceSettings as default } from '../../voice/voiceSettingsScreen';
