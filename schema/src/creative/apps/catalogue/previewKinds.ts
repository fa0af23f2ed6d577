/*
 * Works out for each hosted app whether its preview is an image or a video. The set lists the
 * exceptions, and the map is filled once, when the module loads, by walking hostedCreativeApps and
 * checking each id against that set.
 */
import { hostedCreativeApps } from './hostedApps';

/** Apps without a preview video. */
const POSTER_ONLY_APP_IDS: ReadonlySet<string> = new Set([
  'white-background-photo',
  'outfit-flat-lay',
  'product-angle-sheet',
  'exploded-product-view',
  'showcase-your-app',
  'business-card-mockup',
  'mug-mockup',
  'book-cover-mockup',
  'all-screens-mockup',
  'logo-redraw',
  'coloring-page',
  'tiny-world',
  'moving-photo',
  'id-photo',
  'black-and-white-portrait',
  'character-sheet',
  'cartoon-avatar',
  'yearbook-portrait',
  'virtual-presenter',
  'pet-portrait',
  'cover-star',
  'dance-pose',
  'pencil-sketch',
  'ink-drawing',
  'low-poly',
  'woodcut-print',
  'chalk-drawing',
  'blueprint',
  'instant-photo',
  'halftone-print',
]);

/**
 * Video is the default, so a new app without a preview video must have its id added to the set.
 * The app's output plays no part: 'watercolor' returns an image but maps to 'video', while
 * 'blueprint' is in the set and maps to 'image'. The keys come from the catalogue, so an id found
 * only in the set gets no entry, and a lookup of an unknown id gives undefined. If two apps shared
 * an id, they would share one entry.
 */
export const previewKinds: ReadonlyMap<string, 'image' | 'video'> = new Map(
  hostedCreativeApps.map(({ id }) => [id, POSTER_ONLY_APP_IDS.has(id) ? 'image' : 'video']),
);
