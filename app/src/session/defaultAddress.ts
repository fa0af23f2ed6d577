import { PRODUCT_URL } from '@wemblix/schema/shared';

/** The server of an app that was never pointed at another one. */
export const DEFAULT_API: string = process.env.EXPO_PUBLIC_DEFAULT_API || PRODUCT_URL;
