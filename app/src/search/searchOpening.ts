import type { SearchDestination, SearchRow } from '@wemblix/client/search';
import { t } from '@wemblix/i18n';
import { KeyboardController } from 'react-native-keyboard-controller';

import { showAlert } from '../platform/alerts';
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import {
  deselectSpace,
  selectedSpaceId,
  selectSpace,
  spaceSelectionSeq,
} from '../session/spaceSelection';

/**
 * Selects the space of a search result and opens the result. Handles one press at a time, and
 * cancels it if the user leaves.
 */
export function createSearchOpening(show: (destination: SearchDestination) => void) {
  let isInFront = false;
  let isOpening = false;
  let presses = 0;

  async function open({ spaceId, destination }: Pick<SearchRow, 'spaceId' | 'destination'>) {
    if (!isInFront || isOpening) return;
    isOpening = true;
    presses += 1;
    const press = presses;
    const isWanted = () => isInFront && press === presses;
    const before = captureRequestScope();
    let isShown = false;
    let isSwitched = false;
    let selection = spaceSelectionSeq();
    // The user may have selected another space since.
    const isInSpace = () =>
      !spaceId || (spaceSelectionSeq() === selection && selectedSpaceId() === spaceId);

    try {
      if (spaceId) {
        const switching = selectSpace(spaceId);
        selection = spaceSelectionSeq();
        isSwitched = await switching.catch(() => false);
        if (!isWanted() || spaceSelectionSeq() !== selection) return;
        if (!isSwitched) {
          void showAlert(t('Could not switch spaces'), t('Try again.'));
          return;
        }
      }
      await KeyboardController.dismiss();
      if (!isWanted() || !isInSpace()) return;
      isShown = true;
      show(destination);
    } finally {
      const isLeftBehind = !isShown && !isWanted() && isSwitched && isInSpace();
      if (isLeftBehind && before.selectionId !== spaceId && isContextCurrent(before)) {
        const { selectionId } = before;
        await (selectionId ? selectSpace(selectionId) : deselectSpace()).catch(() => false);
      }
      if (isWanted()) isOpening = false;
    }
  }

  return {
    open,
    /** Called when the screen gains focus. */
    enter() {
      isInFront = true;
      isOpening = false;
    },
    /** Called when the screen is left. Cancels a pending press. */
    leave() {
      isInFront = false;
      isOpening = true;
      presses += 1;
    },
    isIdle: () => isInFront && !isOpening,
  };
}
