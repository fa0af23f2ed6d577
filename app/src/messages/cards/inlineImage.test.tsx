import { act, render, screen } from '@testing-library/react-native';

import { imageArtifactPreview } from '../../artifacts/artifactCache';
import { chatOnScreen } from '../../chats/chatOnScreen';
import { InlineImageAttachment } from './inlineImage';

jest.mock('expo-image', () => ({ Image: 'Image' }));
jest.mock('../../artifacts/artifactCache', () => ({
  imageArtifactPreview: jest.fn(),
  knownImageSize() {},
}));

test('retries a failed image when the user returns to the chat', async () => {
  const size = { width: 40, height: 30 };
  jest
    .mocked(imageArtifactPreview)
    .mockRejectedValueOnce(new Error('Artifact session changed'))
    .mockResolvedValue({ uri: 'file:///harbour.png', size });
  const picture = { artifactId: 'a1', name: 'Harbour', mimeType: 'image/png', onOpen() {} };
  await render(<InlineImageAttachment threadTarget={{ botId: 'b1' }} {...picture} />);
  await screen.findByText('Tap to open');
  await act(async () => chatOnScreen.mark());
  await screen.findByRole('button', { name: 'Open image Harbour' });
});
