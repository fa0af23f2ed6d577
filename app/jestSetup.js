require('react-native-gesture-handler/jestSetup');
require('react-native-reanimated').setUpTests();

// A busy machine may take its time: only what never comes is missing.
require('@testing-library/react-native').configure({ asyncUtilTimeout: 8000 });

// A timer that outlives its test must not keep the worker process alive.
for (const name of ['setTimeout', 'setInterval']) {
  const start = globalThis[name];
  globalThis[name] = (...args) => {
    const timer = start(...args);
    timer.unref?.();
    return timer;
  };
}

// The device's secure store, in memory. A test lets it fail with `mockRejectedValueOnce`; files have
// such a stand-in by themselves, which src/platform/testing/failingDisk can stop at any write.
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

// Nobody notifies a test, and it may not notify anybody.
jest.mock('expo-notifications', () => ({
  getPermissionsAsync: async () => ({ granted: false }),
  requestPermissionsAsync: async () => ({ granted: false }),
  getPresentedNotificationsAsync: async () => [],
  setBadgeCountAsync: async () => false,
}));

// A web view has no page here: a test speaks for it through the properties it was given.
jest.mock('react-native-webview', () => ({ WebView: 'WebView' }));

// What needs the native side to be drawn at all: the window's edges, the keyboard, ripples and menus.
jest.mock(
  'react-native-safe-area-context',
  () => require('react-native-safe-area-context/jest/mock').default,
);
jest.mock('react-native-keyboard-controller', () =>
  require('react-native-keyboard-controller/jest'),
);
jest.mock('react-native/Libraries/Components/Pressable/useAndroidRippleForView', () => () => null);
jest.mock('./src/ui/menu', () => require('./src/ui/menu.web'));

// An icon is a letter of its font, which would become part of a control's name.
jest.mock('@expo/vector-icons/Ionicons', () => 'Ionicons');
