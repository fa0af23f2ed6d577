export const PRODUCT_NAME = 'Wemblix';

// Addresses that depend on who runs the service.

export const PRODUCT_URL = 'https://wemblix.example';
/** An example of a site's address, in hints. @internal */
export const SAMPLE_SITE_URL = 'https://shop.example';
/** Names under which a cloud provider's metadata service answers. @internal */
export const CLOUD_METADATA_HOSTS = ['metadata.google.internal', 'metadata.goog', 'metadata'];
export const IOS_APP_STORE_URL = 'https://apps.example/wemblix';

/** A hosted service that speaks the OpenAI protocol. */
export const OLLAMA_CLOUD_BASE_URL = 'https://ollama.com/v1';
