/** Addresses that a deployment sets. */
export const PRODUCT_NAME = 'Wemblix';
export const PRODUCT_URL = 'https://wemblix.example';
