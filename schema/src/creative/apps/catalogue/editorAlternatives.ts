/*
 * Builds a prompt with which a bot's own image editor can imitate a hosted app. The app's id
 * decides the result: one id gets a fixed prompt for a series, a listed id gets its description
 * between a fixed opening and closing, and other ids get undefined. The caller passes the
 * description, so the wording of the catalog and of the prompt stay the same. Both languages are
 * built in one call.
 */
import type { BilingualText } from '../creativeApp';

/** Apps whose description also works as a prompt for the image editor. */
const EDITOR_ALTERNATIVE_APP_IDS: ReadonlySet<string> = new Set([
  'e-commerce-product-studio',
  'white-background-photo',
  'lifestyle-product-scene',
  'product-in-nature',
  'product-on-marble',
  'water-splash-shot',
  'menu-dish-photo',
  'jewelry-close-up',
  'holiday-product-scene',
  'colored-backdrop',
  'showcase-your-app',
  't-shirt-mockup',
  'packaging-mockup',
  'business-card-mockup',
  'billboard-mockup',
  'mug-mockup',
  'object-remover',
  'expand-image',
  'old-photo-repair',
  'photo-relighting',
  'perspective-fix',
  'clear-sky',
  'creative-product-posters',
  'professional-headshot',
  'id-photo',
  'golden-hour-portrait',
  'new-hairstyle',
  'formal-outfit',
  'black-and-white-portrait',
  'travel-portrait',
  'winter-portrait',
  'watercolor',
  'oil-painting',
  'pencil-sketch',
  'ink-drawing',
  'pop-art',
  'comic-panel',
  'pixel-art',
  'low-poly',
  'clay-figures',
  'felt-scene',
  'paper-cutout',
  'stained-glass',
  'tile-mosaic',
  'embroidery',
  'woodcut-print',
  'chalk-drawing',
  'blueprint',
  'neon-glow',
  'vintage-film',
  'instant-photo',
  'cinematic-color',
  'pastel-tones',
  'autumn-colors',
  'storybook-page',
  'travel-poster',
]);

/**
 * Used whole, without `OPENING` and `CLOSING`: the closing asks for a single image, which would
 * contradict a series. The description passed by the caller plays no part in this case.
 */
const SERIES_PROMPT: BilingualText = {
  es: 'Crea una serie coherente de imágenes de un mismo producto. Usa en todas el mismo fondo, la misma luz y la misma escala, y adapta la composición a cada formato elegido. Conserva la forma, los materiales y la marca del producto.',
  en: 'Create a consistent series of images of one product. Use the same background, light and scale in all of them, and adapt the composition to each chosen format. Keep the shape, materials and branding of the product.',
};

/**
 * Comes first because the descriptions speak of "the photo" or "the product" without saying where
 * it is; this sentence ties them to the reference image. The parts are joined with one space, so
 * each must be a complete sentence without blanks at its ends.
 */
const OPENING: BilingualText = {
  es: 'Edita la imagen de referencia.',
  en: 'Edit the reference image.',
};

/**
 * Added to the prompt of each listed app, so a change here affects all of them. An app that should
 * deliver several images doesn't fit the list.
 */
const CLOSING: BilingualText = {
  es: 'Entrega una sola imagen. Conserva la identidad de la persona o del producto y los elementos de marca que ya aparezcan.',
  en: 'Deliver a single image. Keep the identity of the subject or product and any branding already present.',
};

/** A prompt for the bot's own image editor with a similar result, if there is one. */
export function editorAlternativePrompt(
  appId: string,
  description: BilingualText,
): BilingualText | undefined {
  // Has to come before the lookup, because `batch-editor` isn't in the set and would otherwise end
  // as undefined. The same shared object is returned on each call, so callers must not change it.
  if (appId === 'batch-editor') return SERIES_PROMPT;
  // An id that is new in the catalog has no alternative until it is added to the set; callers have
  // to handle undefined.
  if (!EDITOR_ALTERNATIVE_APP_IDS.has(appId)) return undefined;
  // For `creative-product-posters` with its catalog description, the English result begins "Edit
  // the reference image. Turn the photo into a poster with a large product on a bold backdrop.
  // Deliver a single image."
  const promptIn = (language: keyof BilingualText) =>
    [OPENING[language], description[language], CLOSING[language]].join(' ');
  // A new object on each call, unlike the series prompt. The caller picks the language later, so a
  // change of language needs no second call.
  return { es: promptIn('es'), en: promptIn('en') };
}
