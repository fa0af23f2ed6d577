/*
 * Holds the texts and ids of the apps for advertising as plain data, with no logic. Apps that take
 * the same inputs and give the same output share a group, which states the category, inputs and
 * output once for all of them. Each app adds only an id and a name and description in Spanish and
 * English. The ids are also keys elsewhere: `creativeAppPreview` builds media paths from them, and
 * `editorAlternativePrompt` looks them up in its own list.
 */
import type { HostedAppGroup } from './hostedApp';

/**
 * The group decides what an app asks for. `headline-ad` stands alone because it needs a photo and
 * a text; in the group above it, which takes only an image, its headline would have no input. An
 * id can't be renamed here alone: `studio-orbit` borrows the preview of `360-product-spin`, and
 * the path of its poster ends in `360-product-spin.webp`. `creative-product-posters` is also
 * listed among the apps with an editor prompt, and there its description becomes part of that
 * prompt, so it must read as an instruction about one image.
 */
export const adApps: readonly HostedAppGroup[] = [
  {
    category: 'ads',
    inputs: ['text'],
    output: 'image',
    apps: [
      {
        id: 'event-flyer',
        name: { es: 'Volante para evento', en: 'Event flyer' },
        description: {
          es: 'Diseña un volante con el nombre, la fecha y el lugar del evento.',
          en: 'Design a flyer with the name, date and place of the event.',
        },
      },
      {
        id: 'sale-banner',
        name: { es: 'Banner de oferta', en: 'Sale banner' },
        description: {
          es: 'Diseña un banner que anuncie tu oferta de un vistazo.',
          en: 'Design a banner that tells your offer at a glance.',
        },
      },
    ],
  },
  {
    category: 'ads',
    inputs: ['image'],
    output: 'image',
    apps: [
      {
        id: 'creative-product-posters',
        name: { es: 'Carteles de producto', en: 'Creative product posters' },
        description: {
          es: 'Convierte la foto en un cartel con el producto grande y un fondo audaz.',
          en: 'Turn the photo into a poster with a large product on a bold backdrop.',
        },
      },
      {
        id: 'before-and-after-ad',
        name: { es: 'Antes y después', en: 'Before and after' },
        description: {
          es: 'Compara en una imagen el antes y el después de usar el producto.',
          en: 'Compare life before and after the product in one picture.',
        },
      },
      {
        id: 'magazine-ad',
        name: { es: 'Anuncio de revista', en: 'Magazine ad' },
        description: {
          es: 'Compón una página de revista con el producto y aire a su alrededor.',
          en: 'Compose a magazine page with the product and space around it.',
        },
      },
      {
        id: 'product-benefits-ad',
        name: { es: 'Ventajas a la vista', en: 'Benefits at a glance' },
        description: {
          es: 'Señala en la foto las ventajas del producto con textos breves.',
          en: 'Point out the benefits of the product with short notes on the photo.',
        },
      },
    ],
  },
  {
    category: 'ads',
    inputs: ['image', 'text'],
    output: 'image',
    apps: [
      {
        id: 'headline-ad',
        name: { es: 'Anuncio con tu titular', en: 'Ad with your headline' },
        description: {
          es: 'Combina tu foto y tu titular en un anuncio listo para publicar.',
          en: 'Combine your photo and headline in an ad that is ready to post.',
        },
      },
    ],
  },
  {
    category: 'ads',
    inputs: ['image'],
    output: 'video',
    apps: [
      {
        id: 'product-showcase-video',
        name: { es: 'Video de producto', en: 'Product showcase video' },
        description: {
          es: 'Presenta el producto con planos cortos y luz de estudio.',
          en: 'Present the product in short shots with studio light.',
        },
      },
      {
        id: '360-product-spin',
        name: { es: 'Giro de 360 grados', en: '360-degree product spin' },
        description: {
          es: 'Haz girar el producto para mostrarlo por todos sus lados.',
          en: 'Turn the product around to show it from every side.',
        },
      },
      {
        id: 'floating-product-showcase',
        name: { es: 'Producto flotante', en: 'Floating product' },
        description: {
          es: 'Deja el producto flotando y gira la cámara despacio a su alrededor.',
          en: 'Let the product float while the camera moves slowly around it.',
        },
      },
      {
        id: 'fashion-hook-reel',
        name: { es: 'Gancho de moda', en: 'Fashion hook reel' },
        description: {
          es: 'Abre tu reel con un cambio de ropa que detenga el dedo.',
          en: 'Open your reel with an outfit change that stops the scroll.',
        },
      },
      {
        id: 'unboxing-clip',
        name: { es: 'Apertura del paquete', en: 'Unboxing' },
        description: {
          es: 'Muestra unas manos que abren la caja y descubren el producto.',
          en: 'Show hands that open the box and uncover the product.',
        },
      },
      {
        id: 'presenter-product-demo',
        name: { es: 'Demostración con presentador', en: 'Presenter demo' },
        description: {
          es: 'Haz que una persona muestre a cámara cómo se usa el producto.',
          en: 'Have a person show the camera how the product is used.',
        },
      },
      {
        id: 'ingredients-in-motion',
        name: { es: 'Ingredientes en movimiento', en: 'Ingredients in motion' },
        description: {
          es: 'Haz caer los ingredientes en cámara lenta alrededor del producto.',
          en: 'Let the ingredients fall around the product in slow motion.',
        },
      },
      {
        id: 'giant-product-in-city',
        name: { es: 'Producto gigante', en: 'Giant product' },
        description: {
          es: 'Pon el producto, alto como un edificio, en medio de la ciudad.',
          en: 'Put the product, tall as a building, in the middle of the city.',
        },
      },
      {
        id: 'product-assembly',
        name: { es: 'Pieza por pieza', en: 'Piece by piece' },
        description: {
          es: 'Arma el producto en el aire, pieza por pieza.',
          en: 'Assemble the product in the air, piece by piece.',
        },
      },
      {
        id: 'logo-reveal',
        name: { es: 'Aparición del logotipo', en: 'Logo reveal' },
        description: {
          es: 'Descubre tu logotipo con un destello de luz.',
          en: 'Uncover your logo with a sweep of light.',
        },
      },
      {
        id: 'launch-teaser',
        name: { es: 'Adelanto de lanzamiento', en: 'Launch teaser' },
        description: {
          es: 'Deja ver solo la silueta y los bordes del producto que viene.',
          en: 'Show only the outline and edges of the product to come.',
        },
      },
      {
        id: 'property-tour',
        name: { es: 'Recorrido por la vivienda', en: 'Property tour' },
        description: {
          es: 'Recorre la vivienda con un movimiento de cámara suave.',
          en: 'Walk through the home with one smooth camera move.',
        },
      },
      {
        id: 'dish-in-slow-motion',
        name: { es: 'Plato en cámara lenta', en: 'Dish in slow motion' },
        description: {
          es: 'Muestra el plato con vapor, salsa y un último toque en cámara lenta.',
          en: 'Show the dish with steam, sauce and a last touch in slow motion.',
        },
      },
      {
        id: 'perfume-mist-ad',
        name: { es: 'Bruma de perfume', en: 'Perfume mist' },
        description: {
          es: 'Envuelve el frasco en una bruma fina atravesada por la luz.',
          en: 'Wrap the bottle in a fine mist with light shining through.',
        },
      },
      {
        id: 'car-showroom-clip',
        name: { es: 'Auto en exhibición', en: 'Car showroom' },
        description: {
          es: 'Pasa la luz por la carrocería mientras la cámara rodea el auto.',
          en: 'Sweep light over the body while the camera circles the car.',
        },
      },
    ],
  },
];
