import { requireOptionalNativeModule } from 'expo';

/** A native module that not every build holds, none holds in the browser; null where it is missing. */
export const optionalNativeModule = <Module>(name: string): Module | null =>
  requireOptionalNativeModule<Module>(name);
