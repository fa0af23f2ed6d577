import { act, render, screen } from '@testing-library/react-native';

import { imageArtifactPreview } from '../../artifacts/artifactCache';
import { chatOnScreen } from '../../chats/chatOnScreen';
import { InlineImageAttachment } from './inlineImage';

jest.mock('expo-image', () => ({ Image: 'Image' }));
const mockNear = jest.fn(() => false);
jest.mock('../../platform/nearWindow', () => ({ useNearWindow: () => [null, mockNear()] }));
jest.mock('../../artifacts/artifactCache', () => ({
  imageArtifactPreview: jest.fn(),
  knownImageSize() {},
}));

test('loads an image near the window, and retries when the user returns to the chat', async () => {
  const size = { width: 40, height: 30 };
  jest
    .mocked(imageArtifactPreview)
    .mockRejectedValueOnce(new Error('Artifact session changed'))
    .mockResolvedValue({ uri: 'file:///harbour.png', size });
  const picture = { artifactId: 'a1', name: 'Harbour', mimeType: 'image/png', onOpen() {} };
  const message = () => <InlineImageAttachment threadTarget={{ botId: 'b1' }} {...picture} />;
  await render(message());
  expect(imageArtifactPreview).not.toHaveBeenCalled();
  mockNear.mockReturnValue(true);
  await screen.rerender(message());
  await screen.findByText('Tap to open');
  await act(async () => chatOnScreen.mark());
  await screen.findByRole('button', { name: 'Open image Harbour' });
});
