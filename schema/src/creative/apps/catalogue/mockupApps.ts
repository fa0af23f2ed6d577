/*
 * Catalogue data for apps that take a picture, such as a design, a screenshot or a logo, and show
 * it on a real object. It is one plain group without logic: hostedCreativeApps passes the group
 * and each entry to buildHostedCreativeApp, which fills in the remaining fields. The ids lead
 * further than this list, since they form the app URLs and are looked up again when previewKinds
 * chooses between an image and a video preview.
 */
import type { HostedAppGroup } from './hostedApp';

/**
 * This is a single group, not an array of groups, so hostedCreativeApps lists it without a spread.
 * An app with other inputs or another output would need a group of its own, and the spread would
 * have to be added there once this became an array. The output 'image' places each entry on both
 * the image and the video surface. A new entry gets a video preview unless its id joins
 * POSTER_ONLY_APP_IDS: 'mug-mockup' is in that set and maps to 'image', 'tote-bag-mockup' is not
 * and maps to 'video'.
 */
export const mockupApps: HostedAppGroup = {
  category: 'mockups',
  inputs: ['image'],
  output: 'image',
  apps: [
    {
      id: 'showcase-your-app',
      name: { es: 'Tu app en un teléfono', en: 'Showcase your app' },
      description: {
        es: 'Muestra la captura en un teléfono sobre una mesa bien iluminada.',
        en: 'Show the screenshot on a phone that lies on a well-lit table.',
      },
    },
    {
      id: 't-shirt-mockup',
      name: { es: 'Diseño en camiseta', en: 'Design on a T-shirt' },
      description: {
        es: 'Estampa el diseño en una camiseta y sigue los pliegues de la tela.',
        en: 'Print the design on a T-shirt and follow the folds of the fabric.',
      },
    },
    {
      id: 'packaging-mockup',
      name: { es: 'Diseño en caja', en: 'Design on a box' },
      description: {
        es: 'Lleva el diseño a una caja de cartón fotografiada en estudio.',
        en: 'Put the design on a cardboard box photographed in a studio.',
      },
    },
    {
      id: 'business-card-mockup',
      name: { es: 'Tarjeta de presentación', en: 'Business card' },
      description: {
        es: 'Imprime el diseño en dos tarjetas de papel grueso, una sobre otra.',
        en: 'Print the design on two cards of thick paper, one upon the other.',
      },
    },
    {
      id: 'billboard-mockup',
      name: { es: 'Valla en la ciudad', en: 'City billboard' },
      description: {
        es: 'Coloca el diseño en una valla grande de una calle al atardecer.',
        en: 'Place the design on a large billboard in a street at dusk.',
      },
    },
    {
      id: 'mug-mockup',
      name: { es: 'Diseño en taza', en: 'Design on a mug' },
      description: {
        es: 'Estampa el diseño en una taza blanca que está junto a una ventana.',
        en: 'Print the design on a white mug that stands by a window.',
      },
    },
    {
      id: 'book-cover-mockup',
      name: { es: 'Portada en un libro', en: 'Cover on a book' },
      description: {
        es: 'Convierte la portada en un libro impreso, de pie y algo girado.',
        en: 'Turn the cover into a printed book, standing and slightly turned.',
      },
    },
    {
      id: 'storefront-sign',
      name: { es: 'Letrero de tu local', en: 'Shop sign' },
      description: {
        es: 'Coloca el logotipo como letrero sobre la puerta de un local.',
        en: 'Mount the logo as a sign above the door of a shop.',
      },
    },
    {
      id: 'vehicle-lettering',
      name: { es: 'Rotulado de vehículo', en: 'Vehicle lettering' },
      description: {
        es: 'Rotula una camioneta de reparto con tu diseño.',
        en: 'Letter a delivery van with your design.',
      },
    },
    {
      id: 'tote-bag-mockup',
      name: { es: 'Bolsa de tela', en: 'Tote bag' },
      description: {
        es: 'Estampa el diseño en una bolsa de tela que alguien lleva al hombro.',
        en: 'Print the design on a tote bag that someone carries on a shoulder.',
      },
    },
    {
      id: 'all-screens-mockup',
      name: { es: 'Tu sitio en cada pantalla', en: 'Your site on every screen' },
      description: {
        es: 'Muestra tu sitio en una computadora, una tableta y un teléfono.',
        en: 'Show your site on a laptop, a tablet and a phone.',
      },
    },
  ],
};
