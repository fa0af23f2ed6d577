import { t } from '@wemblix/i18n';
import type { ComputerMode } from '@wemblix/schema/bots';
import type { ComputerStatus } from '@wemblix/schema/computer';

export const computerLabel = (mode: ComputerMode | undefined, name: string): string =>
  mode === 'dedicated' ? t('{name}’s computer', { name }) : t('Team Computer');

/** Says who is using the computer, or which one it is. */
export function controlLabel(
  status: ComputerStatus | undefined,
  name: string,
  botId: string,
): string {
  if (status?.busyBotName) return t('{name} is using it', { name: status.busyBotName });
  if (status?.controlHolder === 'user' && status.controlBotId === botId)
    return t('You have control');
  return status?.state === 'suspended' ? t('Asleep') : computerLabel(status?.mode, name);
}

/** The text that is shown in place of the desktop. */
export function previewPlaceholder(
  state: ComputerStatus['state'] | undefined,
  isBooting: boolean,
  name: string,
  mode: ComputerMode | undefined,
): string {
  if (isBooting || state === 'booting') return t('Booting live desktop…');
  if (state === 'running') return computerLabel(mode, name);
  if (state === 'suspended') return t('Computer is asleep. Take control to wake it.');
  if (state === 'error') return t('Computer failed to boot');
  if (!state || state === 'stopped') return t('Computer is stopped');
  return state; // Added by a newer server.
}
