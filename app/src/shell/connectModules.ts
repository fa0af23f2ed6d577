// Side-effect module: fills the hooks of lower modules on import. Import it before any use of the
// session.
import { refreshTimeZone } from '@wemblix/client/text';
import { preventAutoHideAsync } from 'expo-splash-screen';

import { adaptTexts } from '../appearance/systemTextScale';
import { forgetArtifactFiles, keepSentPicture } from '../artifacts/artifactCache';
import { forgetExportedBot } from '../bots/settings/exportBot';
import { directoryObserver } from '../chats/chatDirectory';
import { clearSavedChats } from '../chats/savedChats';
import { forgetAttachedFiles } from '../composer/attachedFiles';
import { moveUnsentToDrafts } from '../composer/openComposers';
import { clearAppBadge } from '../notifications/appBadge';
import { resumeLiveNotifications, stopLiveNotifications } from '../notifications/liveNotifications';
import { registerPushAgain } from '../notifications/pushRegistration';
import { clearUnsentSends } from '../outbox/outboxRunner';
import { keepUploadedPictures } from '../outbox/uploadedPictures';
import { subscribeAppState } from '../platform/appForeground';
import { forgetDownloadedImages } from '../platform/downloadedImages';
import { forgetTemporaryCopies } from '../platform/temporaryCopy';
import { observeCalls } from '../server/callObserver';
import { installClientUpdates } from '../server/clientUpdates';
import { clearQueries, renewQueries } from '../server/queryCache';
import { awaitServer } from '../server/serverReturn';
import { connectPushRegistration } from '../server/signInRequests';
import {
  connectSession,
  registerSessionDiskCache,
  registerUserCache,
} from '../session/sessionHooks';
import { connectOfflineErrors } from '../ui/offlineError';

// Lower modules can't import higher ones, and offer hooks instead. They are filled here, not by the
// higher modules, which may not be loaded yet when the user signs out: their data would remain. The
// arrow functions avoid loading those modules early.

adaptTexts();
// Before other subscribers, which may format dates.
subscribeAppState(refreshTimeZone);

// The caches are cleared in this order.
registerSessionDiskCache(() => clearSavedChats());
registerSessionDiskCache(({ isRotation }) => (isRotation ? renewQueries() : clearQueries()));
registerSessionDiskCache(() => void clearAppBadge());
registerSessionDiskCache(() => forgetExportedBot());
registerUserCache(() => forgetAttachedFiles());
registerUserCache(() => forgetTemporaryCopies());
registerUserCache(() => forgetArtifactFiles());
registerUserCache(() => forgetDownloadedImages());

connectSession({
  stopLiveNotifications: (dismissAll) => stopLiveNotifications(dismissAll),
  resumeLiveNotifications: (...session) => resumeLiveNotifications(...session),
  moveUnsentToDrafts: () => moveUnsentToDrafts(),
  clearUnsentSends: () => clearUnsentSends(),
});
// An image that could not be saved is downloaded instead.
keepUploadedPictures((...picture) => void keepSentPicture(...picture).catch(() => {}));
connectPushRegistration(() => registerPushAgain());
observeCalls({
  begin: () => directoryObserver.begin(),
  answered: (...answer) => directoryObserver.answered(...answer),
});
installClientUpdates();
connectOfflineErrors((tell) => awaitServer(tell));

// The splash screen is hidden once the first screen has rendered.
preventAutoHideAsync().catch(() => {});
