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

const DISMISSAL_RECORD = 'wemblix_mobile_permissions_v1';
const DISMISSED = 'dismissed';

const inspect = async () => inspectMobilePermissions(await createNativeMobilePermissionAdapters());
const rememberDismissal = () => writeStored(DISMISSAL_RECORD, DISMISSED).catch(() => {});

/** What a signed-in user has not allowed yet, though calls or alerts need it; unless they said "Later". */
async function missingPermissions(): Promise<MobilePermissionSummary | undefined> {
  if (!(await loadSessionToken().catch(() => null))) return undefined;
  if ((await readStored(DISMISSAL_RECORD).catch(() => null)) === DISMISSED) return undefined;
  const summary = await inspect();
  return summary.allRequiredGranted ? undefined : summary;
}

interface MobilePermissionsModalProps {
  /** Without it, the card shows itself once in a run of the app, where something is missing. */
  open?: boolean;
  onClose?: () => void;
}

/** Asks for all permissions of the device in one go. */
export function MobilePermissionsModal({ open, onClose }: MobilePermissionsModalProps) {
  const isAutomatic = open === undefined;
  const [isDue, setDue] = useState(false);
  const [summary, setSummary] = useState<MobilePermissionSummary>();
  const { busy, run } = useBusyAction();
  const isShown = open ?? isDue;
  const isInForeground = useAppForeground();

  useEffect(() => {
    if (!isAutomatic) return;
    let isWanted = true;
    const appear = (missing: MobilePermissionSummary | undefined) => {
      if (!isWanted || !missing) return;
      setSummary(missing);
      setDue(true);
    };
    missingPermissions().then(appear, () => {});
    return () => {
      isWanted = false;
    };
  }, [isAutomatic]);

  useEffect(() => {
    // The user may come back from the system's settings.
    if (!isShown || !isInForeground) return;
    let isWanted = true;
    const keep = (current: MobilePermissionSummary) => {
      if (isWanted) setSummary(current);
    };
    inspect().then(keep, () => {});
    return () => {
      isWanted = false;
    };
  }, [isShown, isInForeground]);

  if (!isShown) return null;
  return (
    <PermissionCard
      summary={summary}
      busy={busy}
      onEnableAll={() =>
        void run(async () => {
          const asked = await requestAllMobilePermissions(
            await createNativeMobilePermissionAdapters(),
          );
          setSummary(asked);
          if (asked.allRequiredGranted) await rememberDismissal();
        })
      }
      onClose={() => {
        if (isAutomatic) {
          void rememberDismissal();
          setDue(false);
        }
        onClose?.();
      }}
    />
  );
}
