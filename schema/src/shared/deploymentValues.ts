export const PRODUCT_NAME = 'Wemblix';

// Addresses that depend on who runs the service.

export const PRODUCT_URL = 'https://wemblix.example';
/** Examples of a site's address and of an interface's, in hints. */
export const SAMPLE_SITE_URL = 'https://shop.example';
export const SAMPLE_API_URL = 'https://api.shop.example';
/** Names under which a cloud provider's metadata service answers. @internal */
export const CLOUD_METADATA_HOSTS = ['metadata.google.internal', 'metadata.goog', 'metadata'];
export const IOS_APP_STORE_URL = 'https://apps.example/wemblix';

/** A hosted service that speaks the OpenAI protocol. */
export const OLLAMA_CLOUD_BASE_URL = 'https://ollama.com/v1';

/** Where most plugins are developed, and how the address of one looks there. */
export const CODE_HOST_DOMAIN = 'github.com';
export const SAMPLE_PLUGIN_URL = `https://${CODE_HOST_DOMAIN}/owner/plugin`;

/** The tools of a hosted service. */
export const TREG_MCP_URL = 'https://treg.example/mcp/';

/** An outside directory of creative apps. */
export const CREATIVE_APP_DIRECTORY_URL = 'https://studio.example/app/apps';
