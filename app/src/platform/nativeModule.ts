import { requireOptionalNativeModule } from 'expo';

/** Returns null if the build doesn't include the native module; browsers include none. */
export const optionalNativeModule = <Module>(name: string): Module | null =>
  requireOptionalNativeModule<Module>(name);
