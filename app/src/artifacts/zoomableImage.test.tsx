/*
 * Checks how pixel count and Android API level together decide `contentFit`.
 */
import { render, screen } from '@testing-library/react-native';
import { Platform } from 'react-native';
import { makeMutable } from 'react-native-reanimated';

import { ZoomableImage } from './zoomableImage';

// The limit is 100 * 1024 * 1024 / 4 = 26,214,400 pixels. 24,000,000 are below it and 27,000,000
// above, which no longer matters from API level 29.
test.each([
  ['fill', 28, { width: 6000, height: 4000 }],
  ['contain', 28, { width: 6000, height: 4500 }],
  ['fill', 29, { width: 6000, height: 4500 }],
])('uses "%s" on API level %i for %j', async (contentFit, version, size) => {
  jest.spyOn(Platform, 'Version', 'get').mockReturnValue(version);
  const dismissY = makeMutable(0);
  const box = { width: 300, height: 600 };
  const actions = { onClose() {}, onError() {} };
  await render(<ZoomableImage uri="a" name="Map" {...{ size, box, dismissY, ...actions }} />);
  expect(screen.getByLabelText('Map').props).toMatchObject({ contentFit });
});
