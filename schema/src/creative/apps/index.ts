// Written by "npm run index -w schema": run it after adding a name.

export {
  CREATIVE_APP_CATEGORIES,
  CREATIVE_APPS,
  type CreativeAppFilter,
  filterCreativeApps,
} from './appCatalogue';
export { creativeAppPreview, type PreviewMedia } from './appPreviews';
export type {
  BilingualText,
  CreativeApp,
  CreativeAppCategory,
  CreativeAppCategoryId,
  CreativeAppInput,
  CreativeAppOutput,
  CreativeSurface,
  HostedApp,
  StudioApp,
} from './creativeApp';
