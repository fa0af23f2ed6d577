export const PRODUCT_NAME = 'Wemblix';

// Addresses that depend on the operator of the service.

export const PRODUCT_URL = 'https://wemblix.example';
/** Sample addresses for placeholders. */
export const SAMPLE_SITE_URL = 'https://shop.example';
export const SAMPLE_API_URL = 'https://api.shop.example';
/** Host names of cloud metadata services. @internal */
export const CLOUD_METADATA_HOSTS = ['metadata.google.internal', 'metadata.goog', 'metadata'];
export const IOS_APP_STORE_URL = 'https://apps.example/wemblix';

/** A hosted service with an OpenAI-compatible API. */
export const OLLAMA_CLOUD_BASE_URL = 'https://ollama.com/v1';

/** Host of most plugin repositories, and a sample address. */
export const CODE_HOST_DOMAIN = 'github.com';
export const SAMPLE_PLUGIN_URL = `https://${CODE_HOST_DOMAIN}/owner/plugin`;

/** A hosted MCP server. */
export const TREG_MCP_URL = 'https://treg.example/mcp/';

/** An external directory of creative apps. */
export const CREATIVE_APP_DIRECTORY_URL = 'https://studio.example/app/apps';
