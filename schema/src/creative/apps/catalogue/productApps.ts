/*
 * Catalogue data for apps that turn a product photo into a new still picture, from studio shots
 * and styled scenes to sheets that show several views. The whole list is one group, so category,
 * inputs and output are written once and buildHostedCreativeApp copies them to each app.
 * hostedCreativeApps keeps the order of the entries, which makes it the order of display. Each id
 * is used again as the end of the app's URL and as the key that previewKinds checks, so an id has
 * to change in step with those uses.
 */
import type { HostedAppGroup } from './hostedApp';

/**
 * Like the mockups, this is a bare group that hostedCreativeApps lists without a spread.
 * Everything above the apps list holds for each entry, so changing the inputs or the output here
 * changes all of them at once. Take 'white-background-photo': the builder gives it the category
 * 'product', the surfaces image and video, and a URL that ends in its id. Its id is also in
 * POSTER_ONLY_APP_IDS, so its preview kind is 'image', while 'product-on-marble' is absent from
 * that set and gets 'video'. Renaming a listed id here alone would silently turn its preview kind
 * into 'video'.
 */
export const productApps: HostedAppGroup = {
  category: 'product',
  inputs: ['image'],
  output: 'image',
  apps: [
    {
      id: 'e-commerce-product-studio',
      name: { es: 'Estudio para tienda en línea', en: 'E-commerce product studio' },
      description: {
        es: 'Coloca el producto en un estudio limpio con luz suave y sombra natural.',
        en: 'Place the product in a clean studio with soft light and shadow.',
      },
    },
    {
      id: 'batch-editor',
      name: { es: 'Serie para todo el catálogo', en: 'Batch editor' },
      description: {
        es: 'Da a todas las fotos de un producto el mismo fondo, luz y encuadre.',
        en: 'Give all photos of a product the same background, light and framing.',
      },
    },
    {
      id: 'white-background-photo',
      name: { es: 'Fondo blanco', en: 'White background' },
      description: {
        es: 'Deja el producto solo sobre un fondo blanco puro, centrado y nítido.',
        en: 'Leave the product alone on pure white, centered and sharp.',
      },
    },
    {
      id: 'lifestyle-product-scene',
      name: { es: 'El producto en su día a día', en: 'Everyday product scene' },
      description: {
        es: 'Muestra el producto en uso en una casa luminosa y ordenada.',
        en: 'Show the product in use in a bright and tidy home.',
      },
    },
    {
      id: 'product-in-nature',
      name: { es: 'Producto al aire libre', en: 'Product outdoors' },
      description: {
        es: 'Coloca el producto sobre piedra y musgo, con luz de la mañana.',
        en: 'Place the product on stone and moss in morning light.',
      },
    },
    {
      id: 'product-on-marble',
      name: { es: 'Producto sobre mármol', en: 'Product on marble' },
      description: {
        es: 'Coloca el producto sobre mármol claro con luz lateral de ventana.',
        en: 'Place the product on pale marble with window light from the side.',
      },
    },
    {
      id: 'water-splash-shot',
      name: { es: 'Salpicadura de agua', en: 'Water splash' },
      description: {
        es: 'Rodea el producto de una salpicadura de agua detenida en el aire.',
        en: 'Surround the product with a splash of water frozen in the air.',
      },
    },
    {
      id: 'menu-dish-photo',
      name: { es: 'Plato para el menú', en: 'Dish for the menu' },
      description: {
        es: 'Fotografía el plato de cerca, con luz cálida y una mesa sencilla.',
        en: 'Show the dish close up in warm light on a simple table.',
      },
    },
    {
      id: 'jewelry-close-up',
      name: { es: 'Joya en detalle', en: 'Jewelry close-up' },
      description: {
        es: 'Acerca la cámara a la joya y resalta sus brillos sobre un fondo oscuro.',
        en: 'Move close to the piece and let it sparkle on a dark background.',
      },
    },
    {
      id: 'holiday-product-scene',
      name: { es: 'Escena de temporada', en: 'Holiday scene' },
      description: {
        es: 'Rodea el producto de luces cálidas y adornos discretos de fiesta.',
        en: 'Surround the product with warm lights and quiet festive decoration.',
      },
    },
    {
      id: 'colored-backdrop',
      name: { es: 'Fondo de color', en: 'Colored backdrop' },
      description: {
        es: 'Coloca el producto sobre un fondo liso que combine con su color.',
        en: 'Place the product on a plain backdrop that goes with its color.',
      },
    },
    {
      id: 'ghost-mannequin',
      name: { es: 'Prenda sin maniquí', en: 'Invisible mannequin' },
      description: {
        es: 'Muestra la prenda con volumen, como si alguien invisible la llevara.',
        en: 'Show the garment in full shape, as if worn by someone invisible.',
      },
    },
    {
      id: 'outfit-flat-lay',
      name: { es: 'Conjunto visto desde arriba', en: 'Outfit flat lay' },
      description: {
        es: 'Ordena las prendas sobre una superficie lisa, vistas desde arriba.',
        en: 'Arrange the clothes on a plain surface, seen from above.',
      },
    },
    {
      id: 'product-angle-sheet',
      name: { es: 'Producto por todos sus lados', en: 'Product from every side' },
      description: {
        es: 'Reúne en una lámina las vistas de frente, de lado y de atrás.',
        en: 'Bring the front, side and back views together on one sheet.',
      },
    },
    {
      id: 'exploded-product-view',
      name: { es: 'Producto por piezas', en: 'Exploded view' },
      description: {
        es: 'Separa las piezas del producto en el aire para mostrar cómo es.',
        en: 'Float the parts of the product apart to show how it is made.',
      },
    },
    {
      id: 'product-on-model',
      name: { es: 'Prenda puesta', en: 'Worn garment' },
      description: {
        es: 'Muestra la prenda de la foto puesta en una persona.',
        en: 'Show the garment in the photo worn by a person.',
      },
    },
    {
      id: 'cosmetic-texture-shot',
      name: { es: 'Textura de cosmético', en: 'Cosmetic texture' },
      description: {
        es: 'Acompaña el envase con una muestra cremosa de su contenido.',
        en: 'Show the container beside a creamy swatch of what it holds.',
      },
    },
    {
      id: 'furniture-in-room',
      name: { es: 'Mueble en tu sala', en: 'Furniture in a room' },
      description: {
        es: 'Coloca el mueble en una sala amueblada y a su tamaño real.',
        en: 'Place the piece of furniture in a furnished room at its true size.',
      },
    },
  ],
};
