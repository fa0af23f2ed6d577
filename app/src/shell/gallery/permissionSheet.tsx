/*
 * Shows the permission card for sample answers of the system, without asking the system itself.
 * Each button turns one set of four records into fake permission sources, has them inspected by
 * the same function that the client package exports, and stores the summary, which makes the card
 * appear. Closing the card or enabling everything just removes it.
 */
import { inspectMobilePermissions, type PermissionRecord } from '@wemblix/client/account';
import { useState } from 'react';

import { PermissionCard } from '../../account/permissionCard';
import { NativeActionButton } from '../../ui/actionButton';
import { Line } from './line';

const granted = { status: 'granted' };
const denied = { status: 'denied' };
/**
 * Denied for good: the system won't show its prompt again.
 */
const blocked = { status: 'denied', canAskAgain: false };

/** Permissions for notifications, microphone, camera and photos. */
const states: Record<string, PermissionRecord[]> = {
  'Optional ones missing': [granted, granted, denied, denied],
  'Required ones missing': [denied, granted, granted, denied],
  'Microphone blocked': [granted, blocked, granted, granted],
};

/**
 * The order of the records is fixed: in 'Microphone blocked', the second one is the blocked one.
 */
const summaryOf = ([notifications, microphone, camera, photos]: PermissionRecord[]) => {
  // Asking gives the same record as reading, so a request changes nothing. A missing record counts
  // as denied.
  const saying = (record = denied) => ({ get: async () => record, request: async () => record });
  return inspectMobilePermissions({
    notifications: saying(notifications),
    microphone: saying(microphone),
    camera: saying(camera),
    photos: saying(photos),
  });
};

export function PermissionSheet() {
  const [summary, setSummary] = useState<Awaited<ReturnType<typeof summaryOf>>>();
  const close = () => setSummary(undefined);
  return (
    <Line>
      {Object.entries(states).map(([name, records]) => (
        <NativeActionButton
          key={name}
          label={name}
          prominence="secondary"
          fill={false}
          onPress={() => void summaryOf(records).then(setSummary)}
        />
      ))}
      {summary && (
        <PermissionCard summary={summary} busy={false} onEnableAll={close} onClose={close} />
      )}
    </Line>
  );
}
