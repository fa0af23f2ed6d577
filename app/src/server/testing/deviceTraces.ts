/*
 * Gathers what the app has left behind into one object that a test can search: cached queries and
 * mutations, the router's state, secure-store writes and file contents. The secure-store part
 * comes from recorded mock calls, so values that were deleted later still show up.
 */
import { Directory, File, Paths } from 'expo-file-system';
import { store } from 'expo-router/build/global-state/router-store';
import * as SecureStore from 'expo-secure-store';

import { queryClient } from '../queryCache';

/**
 * Descends into subfolders and returns the text of every file in one flat list; a folder that
 * doesn't exist gives an empty list.
 */
const filesIn = (folder: Directory): string[] =>
  folder.exists
    ? folder.list().flatMap((entry) => (entry instanceof File ? entry.textSync() : filesIn(entry)))
    : [];

/** Returns everything that the app has stored on the device and in caches. Mock `expo-secure-store`. */
export const deviceTraces = () => ({
  queries: queryClient
    .getQueryCache()
    .getAll()
    .map(({ queryKey, state }) => [queryKey, state]),
  mutations: queryClient
    .getMutationCache()
    .getAll()
    .map(({ state }) => state),
  route: store.state,
  records: [SecureStore.setItem, SecureStore.setItemAsync].map(
    (set) => jest.mocked(set).mock.calls,
  ),
  files: [Paths.document, Paths.cache].map((folder) => filesIn(new Directory(folder))),
});
