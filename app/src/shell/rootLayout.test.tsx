import { openApp, openScreens } from './testing/phone';

test('opens', async () => {
  await openApp();
  expect(openScreens()).toEqual(['index']);
});
