require('react-native-gesture-handler/jestSetup');
require('react-native-reanimated').setUpTests();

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

// A web view has no page here: a test speaks for it through the properties it was given.
jest.mock('react-native-webview', () => ({ WebView: 'WebView' }));
