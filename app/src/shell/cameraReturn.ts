import { notificationOpenTarget } from '@wemblix/client/chats';
import { useEffect } from 'react';

import { recoverPhoto } from '../attachments/recoveredPhoto';
import { reportMobileError } from '../monitoring/errorReports';
import { returnHome } from '../ui/leaveScreen';

/** Goes on in the chat for which the user took a photo while the system ended the app. */
export function useCameraReturn(isReady: boolean): void {
  useEffect(() => {
    if (!isReady) return;
    const goOn = async () => {
      const route = notificationOpenTarget(await recoverPhoto());
      if (route) returnHome(route);
    };
    goOn().catch((error) => reportMobileError(error, 'camera.return'));
  }, [isReady]);
}
