/*
 * Exercises the app connection card against a fake server, a fake browser and fake time. `mockRpc`
 * forwards each request to the mock in `answers` with the same name, so a test scripts the server
 * by changing a mock and counts requests through `calls`. `moveApp` plays the app's trips to the
 * background and `pass` moves the clock while letting promises settle. The setup before each test
 * must reset the mocks before it installs the default answers.
 */
import { act, render, screen, userEvent } from '@testing-library/react-native';
import { aMessage } from '@wemblix/client/testing';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { AppState, type AppStateStatus } from 'react-native';

import { openExternalAddress } from '../../platform/externalAddress';
import { deleteStored } from '../../platform/secureStore';
import type { CardProps } from '../messageProps';
import { ThreadReadOnlyContext } from '../threadReadOnly';
import { AppConnectCard } from './appConnectCard';

/**
 * The `mock` prefix is required: Jest hoists the `jest.mock` calls above the declarations and
 * rejects factories that refer to other outer variables. The factory reads it lazily, when `rpcIn`
 * is called.
 */
const mockRpc = jest.fn();
jest.mock('../../server/spaceCall', () => ({ rpcIn: () => mockRpc }));
jest.mock('../../platform/externalAddress', () => ({ openExternalAddress: jest.fn() }));

const block: BlockOfKind<'app_connect'> = {
  kind: 'app_connect',
  provider: 'gmail',
  name: 'Gmail',
  description: '',
  logo: null,
  status: 'pending',
};
const props = {
  block,
  message: aMessage({ id: 'message', role: 'bot', botId: 'bot-mira' }),
  thread: { botId: 'bot-mira', botName: 'Mira', bots: [], columnWidth: 400 },
  actions: { reload: async () => undefined },
  actionProps: {},
} as unknown as CardProps<'app_connect'>;

/**
 * A request whose name is missing here rejects, because the lookup in `mockRpc` then yields
 * undefined.
 */
const answers: Record<string, jest.Mock> = {
  'connections/begin': jest.fn(),
  'connections/complete': jest.fn(),
  'onboarding/appConnected': jest.fn(),
};
const calls = (name: string) => answers[name]!.mock.calls.length;

const listeners = new Set<(state: AppStateStatus) => void>();
const moveApp = (state: AppStateStatus) =>
  act(async () => {
    // Set before the listeners run, so that code reading `currentState` inside a listener sees the
    // state it was passed.
    AppState.currentState = state;
    for (const listener of listeners) listener(state);
  });

beforeEach(async () => {
  // The cards in these tests share a message and a provider, so a connection left in storage would
  // be resumed by the next test's card.
  await deleteStored('wemblet.return');
  jest.useFakeTimers();
  // This also drops the implementations, which is why the spy and the default answers are
  // installed below it.
  jest.resetAllMocks();
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
    listeners.add(listener);
    return { remove: () => listeners.delete(listener) };
  });
  // Being async, it turns a plain return value into a promise and a thrown error into a rejection,
  // like a real request.
  mockRpc.mockImplementation(async (name: string, input) => answers[name]!(input));
  answers['connections/begin']!.mockReturnValue({
    connectionId: 'id',
    authorizationUrl: 'https://mail.example/allow',
  });
  // Pending by default, so that a card keeps polling unless a test decides otherwise.
  answers['connections/complete']!.mockReturnValue({ status: 'pending' });
});
afterEach(() => void jest.useRealTimers());

/**
 * Pressing waits on timers internally. Under fake timers it would hang unless it can advance them
 * itself.
 */
const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
const connect = () => user.press(screen.getByRole('button', { name: 'Connect Gmail' }));
/**
 * The async variant lets promises settle between timers. `pass(0)` therefore finishes outstanding
 * requests without moving the clock.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

test('waits two minutes for the authorization, and again after the next press', async () => {
  await render(<AppConnectCard {...props} />);
  await connect();
  await pass(119_000);
  expect(openExternalAddress).toHaveBeenCalledWith('https://mail.example/allow');
  expect(screen.queryByRole('alert')).toBeNull();
  await pass(2000);
  screen.getByText('Authorization timed out. Please try again.');
  // One request per poll, as there was no earlier connection to check: 60 polls, two seconds
  // apart, fill the two minutes.
  expect(calls('connections/complete')).toBe(60);
  await connect();
  await pass(0);
  expect(screen.queryByRole('alert')).toBeNull();
  // The user may have authorized the first connection meanwhile, and can still do so.
  expect(calls('connections/complete')).toBe(60 + 1 + 2);
});

test('allows a retry 5 seconds after the return, and still notices the first authorization', async () => {
  // Only the first press gets this id, and without a URL no page opens. The second press falls
  // back to the default id.
  answers['connections/begin']!.mockReturnValueOnce({ connectionId: 'first' });
  let authorized: string | undefined;
  answers['connections/complete']!.mockImplementation(({ connectionId: id }) => ({
    id,
    status: id === authorized ? 'connected' : 'pending',
  }));
  await render(<AppConnectCard {...props} />);
  const button = () => screen.getByRole('button', { name: 'Connect Gmail' });
  await connect();
  // Leaving again must restart the 5 seconds: 4 seconds after the first return plus 20 seconds
  // away would already exceed them. In total, 88 seconds pass here, so polling is still within its
  // two minutes.
  for (const lookElsewhere of [60_000, 20_000]) {
    await moveApp('background');
    await pass(lookElsewhere);
    await moveApp('active');
    await pass(4000);
    expect(button()).toBeDisabled();
  }
  await pass(1000);
  expect(button()).toBeEnabled();
  const polled = calls('connections/complete');
  // The enabled button doesn't end the polling: one more interval brings one more request.
  await pass(2000);
  expect(calls('connections/complete')).toBe(polled + 1);

  await connect();
  await pass(0);
  expect(calls('connections/begin')).toBe(2);
  authorized = 'first';
  // While the bot is notified, a press would connect the account twice.
  let notify = () => {};
  // A promise that stays open holds the card in the middle of the notification until `notify` is
  // called.
  answers['onboarding/appConnected']!.mockReturnValue(
    new Promise<void>((resolve) => {
      notify = resolve;
    }),
  );
  await pass(10_000);
  expect(button()).toBeDisabled();
  notify();
  await pass(0);
  screen.getByText('Connected');
  expect(calls('onboarding/appConnected')).toBe(1);
});

test('learns of an authorization after Android has ended the app', async () => {
  const { unmount } = await render(<AppConnectCard {...props} />);
  await connect();
  await unmount();
  answers['connections/complete']!.mockReturnValue({ status: 'connected' });
  // The first start finds the stored connection and notifies the bot. The second gets the same
  // pending block but finds nothing stored, so the counts below stay at 1.
  for (let start = 0; start < 2; start += 1) {
    const card = await render(<AppConnectCard {...props} />);
    await pass(0);
    if (start === 0) screen.getByText('Connected');
    await card.unmount();
  }
  expect(calls('connections/begin')).toBe(1);
  expect(calls('onboarding/appConnected')).toBe(1);
});

test('does not authorize again if only the request to the bot failed', async () => {
  answers['connections/complete']!.mockReturnValue({ status: 'connected' });
  const failure = Object.assign(new Error('Restarting'), { status: 500 });
  answers['onboarding/appConnected']!.mockRejectedValueOnce(failure);
  const { unmount } = await render(<AppConnectCard {...props} />);
  await connect();
  await pass(0);
  screen.getByText('Restarting');
  // An error without a status leaves it open whether the connection is authorized, so this press
  // must fail instead of beginning a second one.
  answers['connections/complete']!.mockRejectedValueOnce(new Error('Still out of reach'));
  await connect();
  await pass(0);
  screen.getByText('Still out of reach');
  await unmount();
  await render(<AppConnectCard {...props} />);
  await pass(0);
  screen.getByText('Connected');
  expect(calls('connections/begin')).toBe(1);
  expect(answers['onboarding/appConnected']).toHaveBeenLastCalledWith({
    botId: 'bot-mira',
    threadId: props.message.threadId,
    messageId: 'message',
    provider: 'gmail',
  });
});

test('stops polling on unmount', async () => {
  const { unmount } = await render(<AppConnectCard {...props} />);
  await connect();
  await pass(3000);
  await unmount();
  const polled = calls('connections/complete');
  // Long enough for several polls, had the polling survived.
  await pass(10_000);
  expect(calls('connections/complete')).toBe(polled);
});

test('shows no button in a read-only conversation', async () => {
  await render(
    <ThreadReadOnlyContext value={true}>
      <AppConnectCard {...props} />
      <AppConnectCard {...props} block={{ ...block, status: 'connected' }} />
    </ThreadReadOnlyContext>,
  );
  expect(screen.queryByRole('button')).toBeNull();
  screen.getByText('Connected');
});
