/*
 * Renders the sheet against a local server that is started and signed in before each test and
 * stopped after it, so the workflow list comes from a real request. The native dialogs, images,
 * router and notifications are replaced by mocks. `openSheet` supplies working defaults that a
 * test overrides, and `choose` waits for a button to appear before pressing it, because the
 * content depends on asynchronous work.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { signedInServer } from '../server/testing/realServer';
import { CreativeAppsSheet, type CreativeAppsSheetProps } from './creativeAppsSheet';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('expo-image', () => ({ Image: 'Image' }));
jest.mock('expo-router', () => ({ useIsFocused: () => true }));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn(async () => 0) }));

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const onPrepare = jest.fn();
const openSheet = (props: Partial<CreativeAppsSheetProps>) =>
  render(
    <CreativeAppsSheet
      botId="bot-pixel"
      spaceId="space-studio"
      surface="image"
      canEdit
      canGenerate
      attachmentNotice={null}
      pickFile={async () => true}
      onClose={() => {}}
      onPrepare={onPrepare}
      {...props}
    />,
  );
const choose = async (name: RegExp) => fireEvent.press(await screen.findByRole('button', { name }));

test('ignores a file that is picked after the sheet has closed, and reports a failed pick', async () => {
  const pickFile = jest.fn(async () => true);
  const sheet = await openSheet({ pickFile });
  await choose(/^Catalog product photo/);
  // Applies to the next call only; later calls fall back to the default that resolves to true.
  pickFile.mockRejectedValueOnce(new Error('No access'));
  await choose(/^Choose reference image/);
  await waitFor(() =>
    expect(presentAlert).toHaveBeenCalledWith(
      expect.objectContaining({ title: 'Could not open the file' }),
    ),
  );

  // The promise executor runs synchronously, so `picked` already holds the resolver before the
  // button is pressed. The test thereby decides when the pick ends.
  let picked = (_added: boolean) => {};
  pickFile.mockReturnValueOnce(
    new Promise((resolve) => {
      picked = resolve;
    }),
  );
  await choose(/^Choose reference image/);
  await choose(/^Choose reference image/);
  // One call is the rejected pick and one is the pending pick, so the second press during the
  // pending pick must not have opened another.
  expect(pickFile).toHaveBeenCalledTimes(2);
  await sheet.unmount();
  await act(async () => picked(true));
  expect(onPrepare).not.toHaveBeenCalled();
});

test('shows apps without previews if the server returns an invalid preview URL', async () => {
  // This parses as a URL, but a `mailto:` address can't serve as the base of relative preview
  // paths.
  const reply = { workflows: [], localWorkflows: ['edit-image'], previewOrigin: 'mailto:nobody' };
  server.failNext('creativeWorkflows/list', { status: 200, body: JSON.stringify({ json: reply }) });
  await openSheet({});
  await choose(/^Catalog product photo/);
  await screen.findByRole('heading', { name: 'Catalog product photo' });
});
