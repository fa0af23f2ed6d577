// Written by "npm run index -w schema": run it after adding a name.

export { CREATIVE_APP_CATEGORIES, CREATIVE_APPS, filterCreativeApps, type CreativeAppFilter } from './appCatalogue';
export { creativeAppPreview, type PreviewMedia } from './appPreviews';
export { type BilingualText, type CreativeApp, type CreativeAppCategory, type CreativeAppCategoryId, type CreativeAppInput, type CreativeAppOutput, type CreativeSurface, type HostedApp, type StudioApp } from './creativeApp';
