/*
 * Catalogue data for apps that change the look of a picture through a palette, a described style
 * or a fixed treatment. There are two exports because the catalogue shows them far apart:
 * hostedCreativeApps opens with paletteTransferApps and closes with styleApps, though both use the
 * category 'style'. In both cases the builder combines the group's shared fields with each entry
 * to make the final record. Their shapes differ as well, one being a single group and the other an
 * array of groups, which is why only the second is spread.
 */
import type { HostedAppGroup } from './hostedApp';

/**
 * Kept apart from the other style groups so that its app can come first in the whole catalogue;
 * inside styleApps it would move to the last section. It is the one group here that accepts
 * 'image-or-video' and may return either kind. The builder treats that output as able to make
 * images, so the app appears on the image surface as well as the video surface. An entry added to
 * this list would also be shown ahead of the video swap, audio and product apps.
 */
export const paletteTransferApps: HostedAppGroup = {
  category: 'style',
  inputs: ['image-or-video', 'palette'],
  output: 'image-or-video',
  apps: [
    {
      id: 'color-palette-transfer',
      name: { es: 'Tu paleta en foto o video', en: 'Your palette on a photo or video' },
      description: {
        es: 'Lleva los colores de una paleta a tu foto o video.',
        en: 'Carry the colors of a palette over to your photo or video.',
      },
    },
  ],
};

/**
 * The groups are separated by what the user supplies besides the photo: a palette, a text, or
 * nothing more. They are flattened in this order, so 'brand-color-grade' and 'recolor-product'
 * come first, then 'style-from-words', then the fixed styles from 'watercolor' to
 * 'light-painting', which ends the catalogue. A new style that needs only a photo belongs in the
 * last group; one that also needs a palette or words belongs in an earlier one, because inputs
 * can't be set per app. Its preview kind is 'video' unless its id is added to POSTER_ONLY_APP_IDS,
 * as was done for 'pencil-sketch' but not for 'oil-painting'.
 */
export const styleApps: readonly HostedAppGroup[] = [
  {
    category: 'style',
    inputs: ['image', 'palette'],
    output: 'image',
    apps: [
      {
        id: 'brand-color-grade',
        name: { es: 'Los colores de tu marca', en: "Your brand's colors" },
        description: {
          es: 'Ajusta el color de la foto a la paleta de tu marca.',
          en: 'Grade the photo to match the palette of your brand.',
        },
      },
      {
        id: 'recolor-product',
        name: { es: 'Producto en otros colores', en: 'Product in other colors' },
        description: {
          es: 'Muestra el producto en cada color de la paleta.',
          en: 'Show the product in each color of the palette.',
        },
      },
    ],
  },
  {
    category: 'style',
    inputs: ['image', 'text'],
    output: 'image',
    apps: [
      {
        id: 'style-from-words',
        name: { es: 'El estilo que describas', en: 'The style you describe' },
        description: {
          es: 'Da a la foto el estilo que describas y conserva lo que muestra.',
          en: 'Give the photo the style that you describe and keep what it shows.',
        },
      },
    ],
  },
  {
    category: 'style',
    inputs: ['image'],
    output: 'image',
    apps: [
      {
        id: 'watercolor',
        name: { es: 'Acuarela', en: 'Watercolor' },
        description: {
          es: 'Convierte la foto en una acuarela de bordes suaves y papel visible.',
          en: 'Turn the photo into a watercolor with soft edges and visible paper.',
        },
      },
      {
        id: 'oil-painting',
        name: { es: 'Pintura al óleo', en: 'Oil painting' },
        description: {
          es: 'Convierte la foto en un óleo de pinceladas gruesas y colores cálidos.',
          en: 'Turn the photo into an oil painting with thick, warm strokes.',
        },
      },
      {
        id: 'pencil-sketch',
        name: { es: 'Dibujo a lápiz', en: 'Pencil sketch' },
        description: {
          es: 'Convierte la foto en un dibujo a lápiz con sombras finas.',
          en: 'Turn the photo into a pencil drawing with fine shading.',
        },
      },
      {
        id: 'ink-drawing',
        name: { es: 'Tinta china', en: 'Ink drawing' },
        description: {
          es: 'Convierte la foto en un dibujo a tinta de líneas seguras.',
          en: 'Turn the photo into an ink drawing with confident lines.',
        },
      },
      {
        id: 'pop-art',
        name: { es: 'Arte pop', en: 'Pop art' },
        description: {
          es: 'Convierte la foto en arte pop con colores planos y contrastes fuertes.',
          en: 'Turn the photo into pop art with flat colors and strong contrast.',
        },
      },
      {
        id: 'comic-panel',
        name: { es: 'Viñeta de cómic', en: 'Comic panel' },
        description: {
          es: 'Convierte la foto en una viñeta de contornos negros y color plano.',
          en: 'Turn the photo into a comic panel with black outlines and flat color.',
        },
      },
      {
        id: 'pixel-art',
        name: { es: 'Arte de píxeles', en: 'Pixel art' },
        description: {
          es: 'Vuelve a dibujar la foto con pocos colores y píxeles grandes.',
          en: 'Redraw the photo with few colors and large pixels.',
        },
      },
      {
        id: 'low-poly',
        name: { es: 'Formas facetadas', en: 'Low poly' },
        description: {
          es: 'Reduce la foto a facetas triangulares de color liso.',
          en: 'Reduce the photo to triangular facets of plain color.',
        },
      },
      {
        id: 'clay-figures',
        name: { es: 'Figuras de plastilina', en: 'Clay figures' },
        description: {
          es: 'Modela la escena en plastilina, con huellas de dedos y luz suave.',
          en: 'Model the scene in clay with fingerprints and soft light.',
        },
      },
      {
        id: 'felt-scene',
        name: { es: 'Escena de fieltro', en: 'Felt scene' },
        description: {
          es: 'Rehaz la escena con fieltro y lana, con costuras a la vista.',
          en: 'Remake the scene in felt and wool with visible stitches.',
        },
      },
      {
        id: 'paper-cutout',
        name: { es: 'Papel recortado', en: 'Paper cutout' },
        description: {
          es: 'Compón la escena con capas de papel recortado y sombras entre ellas.',
          en: 'Build the scene from layers of cut paper with shadows between them.',
        },
      },
      {
        id: 'stained-glass',
        name: { es: 'Vitral', en: 'Stained glass' },
        description: {
          es: 'Convierte la foto en un vitral de colores vivos y uniones oscuras.',
          en: 'Turn the photo into stained glass with vivid color and dark seams.',
        },
      },
      {
        id: 'tile-mosaic',
        name: { es: 'Mosaico', en: 'Mosaic' },
        description: {
          es: 'Rehaz la foto con pequeñas piezas de cerámica de colores.',
          en: 'Remake the photo with small pieces of colored tile.',
        },
      },
      {
        id: 'embroidery',
        name: { es: 'Bordado', en: 'Embroidery' },
        description: {
          es: 'Borda la imagen con hilos de colores sobre lino claro.',
          en: 'Embroider the picture in colored thread on pale linen.',
        },
      },
      {
        id: 'woodcut-print',
        name: { es: 'Grabado en madera', en: 'Woodcut' },
        description: {
          es: 'Convierte la foto en un grabado de dos tintas con vetas de madera.',
          en: 'Turn the photo into a two-color print with the grain of wood.',
        },
      },
      {
        id: 'chalk-drawing',
        name: { es: 'Dibujo con tiza', en: 'Chalk drawing' },
        description: {
          es: 'Dibuja la escena con tiza blanca sobre una pizarra oscura.',
          en: 'Draw the scene in white chalk on a dark board.',
        },
      },
      {
        id: 'blueprint',
        name: { es: 'Plano técnico', en: 'Blueprint' },
        description: {
          es: 'Dibuja el motivo como un plano técnico de líneas blancas sobre azul.',
          en: 'Draw the subject as a technical plan in white lines on blue.',
        },
      },
      {
        id: 'neon-glow',
        name: { es: 'Luces de neón', en: 'Neon lights' },
        description: {
          es: 'Ilumina la escena de noche con neones rosas y azules.',
          en: 'Light the scene at night with pink and blue neon.',
        },
      },
      {
        id: 'vintage-film',
        name: { es: 'Película antigua', en: 'Vintage film' },
        description: {
          es: 'Da a la foto el grano, la luz y los tonos de una película antigua.',
          en: 'Give the photo the grain, light and tones of old film.',
        },
      },
      {
        id: 'instant-photo',
        name: { es: 'Foto instantánea', en: 'Instant photo' },
        description: {
          es: 'Da a la foto colores suaves y el marco blanco de una instantánea.',
          en: 'Give the photo soft colors and the white frame of an instant picture.',
        },
      },
      {
        id: 'cinematic-color',
        name: { es: 'Color de cine', en: 'Cinematic color' },
        description: {
          es: 'Ajusta la foto con sombras azuladas, pieles cálidas y contraste suave.',
          en: 'Grade the photo with blue shadows, warm skin and gentle contrast.',
        },
      },
      {
        id: 'pastel-tones',
        name: { es: 'Tonos pastel', en: 'Pastel tones' },
        description: {
          es: 'Aclara la foto y lleva todos sus colores a tonos pastel.',
          en: 'Brighten the photo and bring all its colors to pastel tones.',
        },
      },
      {
        id: 'autumn-colors',
        name: { es: 'Colores de otoño', en: 'Autumn colors' },
        description: {
          es: 'Lleva la escena al otoño con hojas doradas y luz baja.',
          en: 'Take the scene to autumn with golden leaves and low light.',
        },
      },
      {
        id: 'storybook-page',
        name: { es: 'Página de cuento', en: 'Storybook page' },
        description: {
          es: 'Ilustra la escena como la página de un cuento infantil.',
          en: "Illustrate the scene like a page of a children's book.",
        },
      },
      {
        id: 'travel-poster',
        name: { es: 'Cartel de viaje', en: 'Travel poster' },
        description: {
          es: 'Convierte el lugar en un cartel de viaje de formas simples, sin texto.',
          en: 'Turn the place into a travel poster of simple shapes without words.',
        },
      },
      {
        id: 'double-exposure',
        name: { es: 'Doble exposición', en: 'Double exposure' },
        description: {
          es: 'Funde una silueta con un paisaje en una sola imagen.',
          en: 'Blend an outline and a landscape into one picture.',
        },
      },
      {
        id: 'infrared-photo',
        name: { es: 'Foto infrarroja', en: 'Infrared photo' },
        description: {
          es: 'Vuelve blanco el follaje y oscuro el cielo, como en película infrarroja.',
          en: 'Turn leaves white and the sky dark, as on infrared film.',
        },
      },
      {
        id: 'halftone-print',
        name: { es: 'Trama de puntos', en: 'Halftone print' },
        description: {
          es: 'Imprime la foto en puntos de dos tintas.',
          en: 'Print the photo in dots of two inks.',
        },
      },
      {
        id: 'light-painting',
        name: { es: 'Pintura con luz', en: 'Light painting' },
        description: {
          es: 'Dibuja con luz alrededor del motivo en una toma nocturna.',
          en: 'Draw with light around the subject in a night shot.',
        },
      },
    ],
  },
];
