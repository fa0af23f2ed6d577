// Side-effect module: reports errors during start-up on import.
import * as Application from 'expo-application';

import { installMobileEarlyErrorReporting } from '../monitoring/earlyErrors';
import { readStoredNow, writeStoredNow } from '../platform/secureStore';
import { storedServerOrigin } from './startUp';

// Runs as soon as this module is evaluated. Errors of modules evaluated earlier aren't caught, so
// its place among the imports of the entry file matters.
installMobileEarlyErrorReporting({
  store: { get: readStoredNow, set: writeStoredNow },
  application: {
    id: Application.applicationId,
    version: Application.nativeApplicationVersion,
    build: Application.nativeBuildVersion,
  },
  storedServer: storedServerOrigin,
});
