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
 * Leads from a search to what was found, through the space that it lies in. One press at a time, and
 * none that the user has walked away from.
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
    // A space that was chosen since, here or elsewhere, is what the user wants now.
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
    /** The screen is in front, and takes presses. */
    enter() {
      isInFront = true;
      isOpening = false;
    },
    /** The screen is being left: nothing that still runs may lead anywhere. */
    leave() {
      isInFront = false;
      isOpening = true;
      presses += 1;
    },
    isIdle: () => isInFront && !isOpening,
  };
}
