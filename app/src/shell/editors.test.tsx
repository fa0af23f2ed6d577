/*
 * Runs three editors in a real router against a local server, to check what happens to unsaved
 * input when the data changes elsewhere, a save fails or the user leaves during a save. One table
 * describes how to open, read and change each editor, and a single test goes through the same
 * steps with each. Another test covers a skill that is created while its screen is hidden.
 * Requests and alerts are counted to prove that something was fetched, saved or asked.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { type Href, router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { TeamConversationSettings } from '../chatApps/teamConversationScreen';
import { GroupSettingsScreen } from '../groups/groupSettingsScreen';
import { presentAlert } from '../platform/alertDialog';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { selectSpace } from '../session/spaceSelection';
import { SkillScreen } from '../skills/skillScreen';

// expo-router's testing library mocks reanimated without the functions that avatars need.
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
/** Chooses the last button of every alert. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  other: () => <Text>Other</Text>,
  skill: SkillScreen,
  'group-settings': GroupSettingsScreen,
  'team-conversation': TeamConversationSettings,
};

let server: LocalServer;
beforeEach(async () => {
  // `questions` counts from the start of each test.
  jest.mocked(presentAlert).mockClear();
  server = await signedInServer();
  await selectSpace('space-home');
  await rpc('spaces/list');
  await renderRouter(routes, { initialUrl: '/' });
  // `renderRouter` switches to fake timers, with which waiting for the local server would not
  // work.
  jest.useRealTimers();
});
afterEach(async () => {
  // Otherwise the next test could start with cached answers of this server.
  queryClient.clear();
  await server.stop();
});

const open = (href: Href) => act(() => router.push(href));
const goBack = () => act(() => router.back());
const press = async (name: string) =>
  fireEvent.press(await screen.findByRole('button', { name, disabled: false }));
const count = (procedure: string) =>
  server.requests.filter(({ path }) => path === procedure).length;
const questions = () =>
  jest.mocked(presentAlert).mock.calls.filter(([{ title }]) => title === 'Save changes?').length;

/**
 * The name `letter` in the header is how the last test finds its skill on the server.
 */
const skillText = (steps: string) => `---\nname: letter\ndescription: Writes\n---\n${steps}`;

interface Editor {
  href: Href;
  field: string;
  reads: string;
  saves: string;
  /**
   * Turns a word into a valid value of the field; without it, the word itself is used.
   */
  text?: (word: string) => string;
  saved: () => string | null | undefined;
  changeElsewhere: (text: string) => void;
  /** The first save is rejected because of the change made elsewhere. */
  detectsChanges?: boolean;
}
/**
 * `saved` and `changeElsewhere` are functions because `server` is assigned only before each test,
 * after this table is built.
 */
const editors: [string, Editor][] = [
  [
    'a skill',
    {
      href: '/skill?id=skill-newsletter',
      field: 'SKILL.md',
      reads: 'agentSkills/get',
      saves: 'agentSkills/update',
      text: skillText,
      saved: () => server.world.skills.find('skill-newsletter').content,
      changeElsewhere: (text) => server.world.skills.change('skill-newsletter', text),
      detectsChanges: true,
    },
  ],
  [
    'a group',
    {
      href: '/group-settings?groupId=group-launch',
      field: 'Name',
      reads: 'groups/list',
      saves: 'groups/update',
      saved: () => server.world.groups.get('group-launch')!.name,
      changeElsewhere: (name) => {
        server.world.groups.get('group-launch')!.name = name;
      },
    },
  ],
  [
    'the rules of a room',
    {
      href: '/team-conversation?conversationId=conversation-events',
      field: 'Instructions for this room',
      reads: 'spaces/list',
      saves: 'externalConversations/updatePolicy',
      saved: () => server.world.messaging.conversations[0]!.teamChatRules,
      changeElsewhere: (teamChatRules) => {
        const { id, ...policy } = server.world.messaging.conversations[0]!;
        server.world.messaging.changePolicy(id, { ...policy, teamChatRules });
      },
    },
  ],
];

test.each(editors)(
  "%s keeps unsaved input, and doesn't overwrite changes made elsewhere",
  async (_, editor) => {
    const { href, field, reads, saves, text = String, saved, changeElsewhere } = editor;
    const shows = (word: string) =>
      waitFor(() => expect(screen.getByLabelText(field)).toHaveProp('value', text(word)));
    const comeBack = async () => {
      await open('/other');
      // Counted after leaving, so that only a request caused by the return ends the wait.
      const before = count(reads);
      await goBack();
      await waitFor(() => expect(count(reads)).toBeGreaterThan(before));
      // The answer must have arrived, or the check for 'Mine' would pass before anything could
      // overwrite it.
      await waitFor(() => expect(queryClient.isFetching()).toBe(0));
    };
    await open(href);
    await screen.findByLabelText(field);
    // Nothing has been typed yet, so the field has to follow the server.
    changeElsewhere(text('Theirs'));
    await comeBack();
    await shows('Theirs');

    await fireEvent.changeText(screen.getByLabelText(field), text('Mine'));
    changeElsewhere(text('Later'));
    await comeBack();
    await shows('Mine');

    // An editor that doesn't detect the change gets a rejected save instead, so the first attempt
    // fails for all of them.
    if (!editor.detectsChanges) server.failNext(saves, { status: 400 });
    const firstRequest = editor.detectsChanges ? reads : saves;
    const before = count(firstRequest);
    // Leaving with unsaved input asks once, and the mocked alert answers with its last button.
    await goBack();
    await waitFor(() => expect(count(firstRequest)).toBe(before + 1));
    await screen.findByRole('button', { name: 'Save', disabled: false });
    await shows('Mine');
    // After the failed save the server still has 'Later', while the input stays on the screen.
    expect([saved(), questions()]).toEqual([text('Later'), 1]);

    // Holds the answer back, so that the user goes back while the save is still running. The
    // screen stays until `release`, then closes without a second question.
    const release = server.hold(saves);
    await press('Save');
    await goBack();
    await shows('Mine');
    release();
    await screen.findByText('Home');
    expect([saved(), questions()]).toEqual([text('Mine'), 1]);
  },
);

test('a new skill saved while another screen covers it is updated by the next save', async () => {
  await open('/skill');
  await fireEvent.changeText(screen.getByLabelText('SKILL.md'), skillText('Ask.'));
  const release = server.hold('agentSkills/create');
  await press('Save');
  await open('/other');
  release();
  // The button shows that the creation was answered. It is on a covered screen, which queries skip
  // by default.
  await screen.findByLabelText('Delete', { includeHiddenElements: true });
  await goBack();
  await fireEvent.changeText(screen.getByLabelText('SKILL.md'), skillText('Ask twice.'));
  await press('Save');
  const own = () => server.world.skills.list().filter(({ name }) => name === 'letter');
  // The array must match in length too: a second creation would leave two skills named `letter`.
  await waitFor(() => expect(own()).toMatchObject([{ content: skillText('Ask twice.') }]));
});
