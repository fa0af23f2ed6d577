import { notificationOpenTarget } from '@wemblix/client/chats';
import { useEffect } from 'react';

import { recoverPhoto } from '../attachments/recoveredPhoto';
import { reportMobileError } from '../monitoring/errorReports';
import { returnHome } from '../ui/leaveScreen';

/** Reopens the chat if Android terminated the app while the user was taking a photo for it. */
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
