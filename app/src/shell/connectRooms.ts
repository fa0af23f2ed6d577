// Acts when it is loaded, before anything else is done with the session: import it bare.
import { preventAutoHideAsync } from 'expo-splash-screen';

import { capTextScaling } from '../appearance/systemTextScale';
import { forgetArtifactFiles, keepSentPicture } from '../artifacts/artifactCache';
import { forgetPickedFiles } from '../attachments/filePickers';
import { forgetExportedBot } from '../bots/settings/exportBot';
import { directoryObserver } from '../chats/chatDirectory';
import { clearSavedChats } from '../chats/savedChats';
import { moveUnsentToDrafts } from '../composer/openComposers';
import { clearAppBadge } from '../notifications/appBadge';
import { resumeLiveNotifications, stopLiveNotifications } from '../notifications/liveNotifications';
import { registerPushAgain } from '../notifications/pushRegistration';
import { clearUnsentSends } from '../outbox/outboxRunner';
import { keepUploadedPictures } from '../outbox/uploadedPictures';
import { observeCalls } from '../server/callObserver';
import { installClientUpdates } from '../server/clientUpdates';
import { clearQueries } from '../server/queryCache';
import { awaitServer } from '../server/serverReturn';
import { connectPushRegistration } from '../server/signInRequests';
import { connectSession, registerSessionDiskCache } from '../session/sessionHooks';
import { connectOfflineErrors } from '../ui/offlineError';

// Lower rooms know nothing of the upper ones, and offer hooks instead. A room that filled them by
// itself would do so when it is first used: signing out before that would leave its data behind.
// Functions of their own here, since naming one of another room would load that room.

capTextScaling();

// What goes first when the session changes stands first.
registerSessionDiskCache(() => clearSavedChats());
registerSessionDiskCache(() => clearQueries());
registerSessionDiskCache(() => void clearAppBadge());
registerSessionDiskCache(() => forgetExportedBot());

connectSession({
  stopLiveNotifications: (dismissAll) => stopLiveNotifications(dismissAll),
  resumeLiveNotifications: (...session) => resumeLiveNotifications(...session),
  moveUnsentToDrafts: () => moveUnsentToDrafts(),
  clearUnsentSends() {
    clearUnsentSends();
    forgetPickedFiles();
    forgetArtifactFiles();
  },
});
// A picture that could not be kept is downloaded.
keepUploadedPictures((...picture) => void keepSentPicture(...picture).catch(() => {}));
connectPushRegistration(() => registerPushAgain());
observeCalls({
  begin: () => directoryObserver.begin(),
  answered: (...answer) => directoryObserver.answered(...answer),
});
installClientUpdates();
connectOfflineErrors((tell) => awaitServer(tell));

// Whoever draws the first picture hides it.
preventAutoHideAsync().catch(() => {});
