require('react-native-gesture-handler/jestSetup');
require('react-native-reanimated').setUpTests();

// Tests may be slow on a busy machine.
require('@testing-library/react-native').configure({ asyncUtilTimeout: 8000 });

// A pending timer must not keep the worker process alive.
for (const name of ['setTimeout', 'setInterval']) {
  const start = globalThis[name];
  globalThis[name] = (...args) => {
    const timer = start(...args);
    timer.unref?.();
    return timer;
  };
}

// In-memory secure store. Tests simulate errors with `mockRejectedValueOnce`. Files are mocked by
// jest-expo; src/platform/testing/failingDisk simulates crashes.
jest.mock('expo-secure-store', () => {
  const records = new Map();
  const getItem = jest.fn((name) => records.get(name) ?? null);
  const setItem = jest.fn((name, value) => void records.set(name, value));
  return {
    getItem,
    setItem,
    getItemAsync: jest.fn(async (name) => records.get(name) ?? null),
    setItemAsync: jest.fn(async (name, value) => void records.set(name, value)),
    deleteItemAsync: jest.fn(async (name) => void records.delete(name)),
  };
});

// There are no notifications in tests.
jest.mock('expo-notifications', () => ({
  getPermissionsAsync: async () => ({ granted: false }),
  requestPermissionsAsync: async () => ({ granted: false }),
  getPresentedNotificationsAsync: async () => [],
  setBadgeCountAsync: async () => false,
}));

// Tests call the props of the web view to simulate its page.
jest.mock('react-native-webview', () => ({ WebView: 'WebView' }));

// Modules that require native code for rendering.
jest.mock(
  'react-native-safe-area-context',
  () => require('react-native-safe-area-context/jest/mock').default,
);
jest.mock('react-native-keyboard-controller', () =>
  require('react-native-keyboard-controller/jest'),
);
jest.mock('react-native/Libraries/Components/Pressable/useAndroidRippleForView', () => () => null);
jest.mock('./src/ui/menu', () => require('./src/ui/menu.web'));

// Nothing is laid out in tests.
jest.mock('./src/platform/inView', () => ({ isInView: () => true }));

// Icons render as text, which would become part of the accessible name of a control.
jest.mock('@expo/vector-icons/Ionicons', () => 'Ionicons');

// Responses and timers update components at any time, also outside of `act`.
beforeEach(() => Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false }));
