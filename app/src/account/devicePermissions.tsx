/*
 * Checks which device permissions are granted and shows a card to request them all. With an open
 * prop the parent controls the card; without one, the modal looks for missing permissions after
 * mounting and opens itself. While the card is shown and the app is in the foreground, the summary
 * is read again. Closing the automatic card, or granting everything required, is stored so that it
 * doesn't open by itself again.
 */
import {
  inspectMobilePermissions,
  type MobilePermissionSummary,
  requestAllMobilePermissions,
} from '@wemblix/client/account';
import { useEffect, useState } from 'react';

import { useAppForeground } from '../platform/appForeground';
import { createNativeMobilePermissionAdapters } from '../platform/devicePermissions';
import { readStored, writeStored } from '../platform/secureStore';
import { loadSessionToken } from '../session/sessionToken';
import { useBusyAction } from '../ui/busyAction';
import { PermissionCard } from './permissionCard';

/**
 * Existing dismissals are stored under this name, so changing it would bring the automatic card
 * back for those users.
 */
const DISMISSAL_RECORD = 'wemblix_mobile_permissions_v1';
const DISMISSED = 'dismissed';

const inspect = async () => inspectMobilePermissions(await createNativeMobilePermissionAdapters());
/**
 * If writing fails, the card may simply appear again at a later start.
 */
const rememberDismissal = () => writeStored(DISMISSAL_RECORD, DISMISSED).catch(() => {});

/**
 * Resolves to the permissions if any required one is missing, unless signed out or dismissed
 * before.
 */
async function missingPermissions(): Promise<MobilePermissionSummary | undefined> {
  // A token that can't be read counts as signed out.
  if (!(await loadSessionToken().catch(() => null))) return undefined;
  // An unreadable record counts as not dismissed, so the check goes on.
  if ((await readStored(DISMISSAL_RECORD).catch(() => null)) === DISMISSED) return undefined;
  const summary = await inspect();
  return summary.allRequiredGranted ? undefined : summary;
}

interface MobilePermissionsModalProps {
  /** If omitted, opens once per start of the app when permissions are missing. */
  open?: boolean;
  onClose?: () => void;
}

/** Requests all device permissions at once. */
export function MobilePermissionsModal({ open, onClose }: MobilePermissionsModalProps) {
  const isAutomatic = open === undefined;
  const [isDue, setDue] = useState(false);
  const [summary, setSummary] = useState<MobilePermissionSummary>();
  const { busy, run } = useBusyAction();
  // An explicit false wins over isDue, because ?? falls through only for null and undefined.
  const isShown = open ?? isDue;
  const isInForeground = useAppForeground();

  useEffect(() => {
    if (!isAutomatic) return;
    let isMounted = true;
    const show = (missing: MobilePermissionSummary | undefined) => {
      // The check can finish after unmounting, or find nothing missing; in both cases the card
      // stays closed.
      if (!isMounted || !missing) return;
      setSummary(missing);
      setDue(true);
    };
    missingPermissions().then(show, () => {});
    return () => {
      isMounted = false;
    };
  }, [isAutomatic]);

  useEffect(() => {
    // The user may return from the system settings.
    if (!isShown || !isInForeground) return;
    let isMounted = true;
    const update = (current: MobilePermissionSummary) => {
      if (isMounted) setSummary(current);
    };
    // If the check fails, the previous summary stays on the card.
    inspect().then(update, () => {});
    return () => {
      isMounted = false;
    };
  }, [isShown, isInForeground]);

  if (!isShown) return null;
  return (
    <PermissionCard
      summary={summary}
      busy={busy}
      onEnableAll={() =>
        void run(async () => {
          const updated = await requestAllMobilePermissions(
            await createNativeMobilePermissionAdapters(),
          );
          setSummary(updated);
          // Applies to a card opened by hand as well: once everything required is granted, the
          // automatic one isn't needed.
          if (updated.allRequiredGranted) await rememberDismissal();
        })
      }
      onClose={() => {
        // Closing a card opened by hand isn't a dismissal, so it leaves the record alone and is up
        // to the parent.
        if (isAutomatic) {
          void rememberDismissal();
          setDue(false);
        }
        onClose?.();
      }}
    />
  );
}
