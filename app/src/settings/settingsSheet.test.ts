/*
 * Registers two closers at once, then unregisters them one by one and closes the settings after
 * each step, finally with none registered.
 */
import { closeSettingsSheet, registerSettingsSheet } from './settingsSheet';

test('closes settings that were opened twice one after the other', () => {
  const closed: string[] = [];
  const leaveFirst = registerSettingsSheet(() => closed.push('first'));
  const leaveSecond = registerSettingsSheet(() => closed.push('second'));
  closeSettingsSheet();
  leaveSecond();
  closeSettingsSheet();
  leaveFirst();
  closeSettingsSheet();
  expect(closed).toEqual(['second', 'first']);
});
