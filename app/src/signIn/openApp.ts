import { hasIncomingShare } from '../attachments/incomingShare';
import { rpc } from '../server/procedureCall';
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { LEAVING } from '../ui/busyAction';
import { replaceAllScreens } from './signInRoutes';

/** Opens the first screen after a sign-in. */
export async function openApp(): Promise<typeof LEAVING | undefined> {
  if (hasIncomingShare()) {
    replaceAllScreens('/share');
    return LEAVING;
  }
  const session = captureRequestScope();
  const me = await rpc('me').catch(() => null);
  // The session or the server has changed meanwhile.
  if (!isContextCurrent(session)) return undefined;
  replaceAllScreens(me?.needsSignupSurvey ? '/signup-survey' : '/');
  return LEAVING;
}
