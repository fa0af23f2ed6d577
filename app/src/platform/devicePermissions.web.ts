import type { MobilePermissionAdapters, PermissionAdapter } from '@wemblix/client/account';

// Browsers request a permission by themselves when a page first needs it.

const granted: PermissionAdapter = {
  get: async () => ({ status: 'granted' }),
  request: async () => ({ status: 'granted' }),
};

export const createNativeMobilePermissionAdapters =
  async (): Promise<MobilePermissionAdapters> => ({
    notifications: granted,
    microphone: granted,
    camera: granted,
    photos: granted,
  });

export const HAS_SYSTEM_SETTINGS: boolean = false;

export const openSystemSettings = async (): Promise<void> => {};
