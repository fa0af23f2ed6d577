import { PRODUCT_URL } from '@wemblix/schema/shared';

/** The server used unless the user has chosen another one. */
export const DEFAULT_API: string = process.env.EXPO_PUBLIC_DEFAULT_API || PRODUCT_URL;
