import { closeSettingsSheet, registerSettingsSheet } from './settingsSheet';

test('settings that were opened twice can be closed twice', () => {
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
