/*
 * Runs the organization sheets and settings in a router against a local server, mainly to check
 * what a response does once the user has moved on. The tests let the server carry out a change but
 * hold its answer, navigate or type meanwhile, then release the answer. They then compare the
 * route recorded by `Layout` with the space shown.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack, usePathname } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { useState } from 'react';
import { Text, TextInput } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { selectSpace, shownSpaceId } from '../session/spaceSelection';
import { useEditor } from '../ui/editor';
import { JoinTeam } from './joinTeamScreen';
import { NewOrganization } from './newOrganizationScreen';
import { OrganizationSettings } from './organizationSettingsScreen';

/**
 * Any non-empty draft differs from `saved`, and `save` stores nothing, so typed text stays unsaved
 * work for the whole test.
 */
function NoteEditor() {
  const [draft, setDraft] = useState('');
  useEditor({ draft, saved: '', save: async () => {} });
  return <TextInput accessibilityLabel="Note" value={draft} onChangeText={setDraft} />;
}

/**
 * Written on each render of `Layout`, so that tests can read the current route outside a
 * component.
 */
let path = '';
function Layout() {
  path = usePathname();
  return <Stack />;
}

const routes = {
  _layout: Layout,
  index: () => <Text>Home</Text>,
  note: NoteEditor,
  'join-team': JoinTeam,
  'new-organization': NewOrganization,
  organization: OrganizationSettings,
};

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await selectSpace('space-home');
  await renderRouter(routes, { initialUrl: '/' });
  // Must follow `renderRouter`, which installs fake timers: the pauses below would never end with
  // those.
  jest.useRealTimers();
});
afterEach(async () => {
  // The query cache is shared by the tests of this file, so a list left in it could reach the next
  // one.
  queryClient.clear();
  await server.stop();
});

const CODE = 'x'.repeat(43);
const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));
const open = (path: '/note' | '/join-team' | '/new-organization' | '/organization') =>
  act(() => router.push(path));

// The first code has 42 characters, one fewer than `CODE`. The second is a link that ends in a
// complete code, which isn't accepted either. The typed text must stay in the field.
test.each([CODE.slice(1), `https://wemblet.example/join/${CODE}`])(
  'rejects the invitation code %s without a request',
  async (code) => {
    await open('/join-team');
    await fireEvent.changeText(screen.getByLabelText('Invitation code'), code);
    await press('Join team');
    await screen.findByText('Invalid code');
    expect(screen.getByLabelText('Invitation code').props.value).toBe(code);
    expect(
      server.requests.filter((request) => request.path === 'organizations/acceptSeat'),
    ).toEqual([]);
  },
);

describe.each([
  ['/new-organization', 'organizations/create', 'Name', 'Bakery', 'Create'],
  ['/join-team', 'organizations/acceptSeat', 'Invitation code', CODE, 'Join team'],
] as const)('%s', (sheet, procedure, label, text, button) => {
  let respond: () => void;
  beforeEach(async () => {
    await open(sheet);
    await fireEvent.changeText(screen.getByLabelText(label), text);
    respond = server.holdAnswers(procedure);
    await press(button);
    // The server starts with two organizations. A third one proves that the change is done while
    // its answer is still held.
    await waitFor(() => expect(server.world.organizations).toHaveLength(3));
  });
  // The 300 ms give an unwanted switch or navigation time to happen, since two of the tests assert
  // that nothing changed.
  const arrive = () =>
    act(async () => {
      respond();
      await new Promise((resolve) => setTimeout(resolve, 300));
    });

  test('switches to the organization if the sheet is still open', async () => {
    await arrive();
    await waitFor(() => expect(path).toBe('/'));
    // A `Map` keeps insertion order, so the last key is the space added by the request.
    expect(shownSpaceId()).toBe([...server.world.spaces.keys()].at(-1));
  });

  test('keeps what the user writes after closing the sheet', async () => {
    await act(() => router.back());
    await open('/note');
    await fireEvent.changeText(screen.getByLabelText('Note'), 'Flour');
    await arrive();
    expect(screen.getByLabelText('Note').props.value).toBe('Flour');
    expect(shownSpaceId()).toBe('space-home');
  });

  // The sheet stays mounted below the note. The answer only marks it as obsolete, and it closes
  // when it regains focus, without switching organizations.
  test('closes the sheet when the user returns to it', async () => {
    await open('/note');
    await arrive();
    expect(path).toBe('/note');
    await act(() => router.back());
    await waitFor(() => expect(path).toBe('/'));
    expect(shownSpaceId()).toBe('space-home');
  });
});

describe('a late response to a deletion', () => {
  let respond: () => void;
  beforeEach(async () => {
    await open('/organization');
    await press('Delete organization');
    const { name } = server.world.organizations[0]!;
    await fireEvent.changeText(screen.getByLabelText(`Type ${name} to confirm`), name);
    respond = server.holdAnswers('organizations/remove');
    await press('Delete');
    // The deletion is done on the server, while the settings screen still waits for the answer.
    await waitFor(() => expect(server.world.organizations).toHaveLength(1));
  });

  // Columns: text in the note, space selected before the answer, expected route. With 'Flour', the
  // space changes but the unsaved note stays open. With 'space-cafe', the shown space isn't part
  // of the deleted organization, so the late answer only refreshes the list.
  test.each([
    ['closes all screens', '', 'space-home', '/'],
    ['keeps unsaved text', 'Flour', 'space-home', '/note'],
    ['keeps an organization that was selected meanwhile', '', 'space-cafe', '/note'],
  ])('%s', async (_, text, selected, expected) => {
    await open('/note');
    await fireEvent.changeText(screen.getByLabelText('Note'), text);
    await act(() => selectSpace(selected));
    respond();
    await waitFor(() => expect(shownSpaceId()).toBe('space-cafe'));
    // In the last case 'space-cafe' is shown before the answer arrives, so the wait above passes
    // at once. This pause leaves time for a wrong navigation.
    await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
    expect(path).toBe(expected);
  });
});
