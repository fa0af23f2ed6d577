/*
 * Opens model pickers and connection forms for one screen by storing a request and navigating to
 * its ID. At most one request of each kind stays open, because a new one first closes its
 * predecessor, and closing drops both. A flag remembers that the screen last opened a picker, and
 * reading it resets it.
 */
import type { SettingsTarget } from '@wemblix/client/spaces';
import type { ModelCredential } from '@wemblix/schema/models';
import { type Href, router } from 'expo-router';

import type { ModelProvider } from './modelProviderList';
import {
  closeModelConnection,
  closeModelPicker,
  connectionRoute,
  type ModelConnectionRequest,
  type ModelPickerRequest,
  openModelConnection,
  openModelPicker,
  pickerRoute,
} from './pickerRequests';

/** Creates the requests of one screen. A new request replaces the previous one. */
export function createModelRequests(target: SettingsTarget) {
  // Empty until the first request. The store counts its IDs from 1, so closing an empty ID removes
  // nothing.
  let pickerId = '';
  let connectionId = '';
  let wasPickerLast = false;

  const toPicker = (request: ModelPickerRequest): Href => {
    closeModelPicker(pickerId);
    pickerId = openModelPicker(request);
    wasPickerLast = false;
    return pickerRoute(pickerId);
  };
  const toConnection = (request: Omit<ModelConnectionRequest, 'target'>): Href => {
    closeModelConnection(connectionId);
    connectionId = openModelConnection({ ...request, target });
    // A connection may change what the screen shows, so returning from it must not pass for a
    // return from a picker.
    wasPickerLast = false;
    return connectionRoute(connectionId);
  };
  // These methods use the variables above and not `this`, so they can be handed out as plain
  // callbacks.
  return {
    pickerRoute: toPicker,
    openPicker(request: ModelPickerRequest): void {
      router.navigate(toPicker(request));
      // Must follow toPicker, which clears the flag. A picker reached through pickerRoute doesn't
      // set it.
      wasPickerLast = true;
    },
    connectRoute: (
      { id: provider, baseUrl }: ModelProvider,
      extra: Pick<ModelConnectionRequest, 'makeDefault' | 'onConnected'> = {},
    ): Href => toConnection({ provider, baseUrl, credentialId: null, ...extra }),
    manage({ provider, id: credentialId }: ModelCredential): void {
      router.navigate(toConnection({ provider, credentialId, makeDefault: false }));
    },
    /** Returns true once after a picker was open, when a refetch would return nothing new. */
    takeReturnFromPicker(): boolean {
      const isReturn = wasPickerLast;
      wasPickerLast = false;
      return isReturn;
    },
    close(): void {
      closeModelPicker(pickerId);
      closeModelConnection(connectionId);
    },
  };
}
export type ModelRequests = ReturnType<typeof createModelRequests>;
