/*
 * Lists the image tools of the app catalogue as plain data: 19 apps in three groups, where each
 * group states once the category, the inputs and the output that its apps share.
 * hostedCreativeApps spreads these groups into its own list and calls buildHostedCreativeApp with
 * each group and app, so an entry here holds just an id and its texts in Spanish and English. That
 * step keeps the order of groups and apps, which is also the order in which they are offered. A
 * tool that takes other inputs belongs in another group, because the entries carry no inputs of
 * their own.
 */
import type { HostedAppGroup } from './hostedApp';

/**
 * The catalogue tests pin this list: the groups hold 2, 16 and 1 apps, so a new app also changes
 * HOSTED_GROUPS, the total of 180 and the counts per filter and category. An id must be unique,
 * have 6 to 45 characters in lowercase words joined by hyphens, and not start with "studio-". It
 * is also the key of the preview, so a renamed app needs its preview under the new id. A
 * description has one full stop, at its end, and at most 74 characters in Spanish or 69 in
 * English; the English one of "expand-image" has exactly 69.
 */
export const toolApps: readonly HostedAppGroup[] = [
  {
    category: 'tools',
    inputs: ['image', 'language'],
    output: 'image',
    apps: [
      {
        id: 'poster-translation',
        name: { es: 'Traducir un cartel', en: 'Translate a poster' },
        description: {
          es: 'Traduce los textos del cartel y conserva su diseño.',
          en: 'Translate the words on the poster and keep its design.',
        },
      },
      {
        id: 'screenshot-translation',
        name: { es: 'Traducir una captura', en: 'Translate a screenshot' },
        description: {
          es: 'Traduce los textos de la captura sin mover nada de su lugar.',
          en: 'Translate the words in the screenshot without moving anything.',
        },
      },
    ],
  },
  {
    category: 'tools',
    inputs: ['image'],
    output: 'image',
    apps: [
      {
        id: 'object-remover',
        name: { es: 'Quitar lo que sobra', en: 'Remove objects' },
        description: {
          es: 'Quita a las personas y los objetos que distraen del motivo principal.',
          en: 'Remove people and objects that distract from the main subject.',
        },
      },
      {
        id: 'expand-image',
        name: { es: 'Ampliar el encuadre', en: 'Expand the frame' },
        description: {
          es: 'Amplía la escena por los lados y continúa el fondo con naturalidad.',
          en: 'Extend the scene to both sides and continue the background naturally.',
        },
      },
      {
        id: 'old-photo-repair',
        name: { es: 'Restaurar una foto antigua', en: 'Repair an old photo' },
        description: {
          es: 'Repara rasguños, manchas y partes desvaídas de la foto.',
          en: 'Repair the scratches, stains and faded parts of the photo.',
        },
      },
      {
        id: 'photo-relighting',
        name: { es: 'Nueva luz', en: 'New light' },
        description: {
          es: 'Ilumina la escena con luz suave de lado y aclara las sombras.',
          en: 'Light the scene softly from one side and open up the shadows.',
        },
      },
      {
        id: 'perspective-fix',
        name: { es: 'Líneas rectas', en: 'Straight lines' },
        description: {
          es: 'Endereza el horizonte y las líneas verticales de la foto.',
          en: 'Straighten the horizon and the upright lines of the photo.',
        },
      },
      {
        id: 'clear-sky',
        name: { es: 'Cielo despejado', en: 'Clear sky' },
        description: {
          es: 'Cambia el cielo gris por uno azul con pocas nubes y ajusta la luz.',
          en: 'Replace the gray sky with a blue one and adjust the light to it.',
        },
      },
      {
        id: 'image-upscaler',
        name: { es: 'Más resolución', en: 'More resolution' },
        description: {
          es: 'Agranda la foto y conserva sus detalles.',
          en: 'Enlarge the photo and keep its details.',
        },
      },
      {
        id: 'photo-deblur',
        name: { es: 'Foto enfocada', en: 'Photo in focus' },
        description: {
          es: 'Corrige una foto movida o fuera de foco.',
          en: 'Correct a photo that is shaken or out of focus.',
        },
      },
      {
        id: 'grain-remover',
        name: { es: 'Foto sin grano', en: 'Grain-free photo' },
        description: {
          es: 'Limpia el grano de una foto tomada con poca luz.',
          en: 'Clean the grain from a photo taken in low light.',
        },
      },
      {
        id: 'transparent-background',
        name: { es: 'Fondo transparente', en: 'Transparent background' },
        description: {
          es: 'Recorta el motivo con bordes limpios y deja el fondo transparente.',
          en: 'Cut out the subject cleanly and leave the background transparent.',
        },
      },
      {
        id: 'logo-redraw',
        name: { es: 'Logotipo nítido', en: 'Crisp logo' },
        description: {
          es: 'Vuelve a dibujar un logotipo borroso con trazos limpios.',
          en: 'Redraw a blurry logo with clean lines.',
        },
      },
      {
        id: 'sticker-maker',
        name: { es: 'Calcomanía', en: 'Sticker' },
        description: {
          es: 'Recorta el motivo como calcomanía con borde blanco.',
          en: 'Cut out the subject as a sticker with a white border.',
        },
      },
      {
        id: 'seamless-pattern',
        name: { es: 'Patrón continuo', en: 'Seamless pattern' },
        description: {
          es: 'Convierte el motivo en un patrón que se repite sin cortes.',
          en: 'Turn the motif into a pattern that repeats without a seam.',
        },
      },
      {
        id: 'coloring-page',
        name: { es: 'Página para colorear', en: 'Coloring page' },
        description: {
          es: 'Convierte la foto en un dibujo de líneas para colorear.',
          en: 'Turn the photo into a line drawing to color in.',
        },
      },
      {
        id: 'carousel-splitter',
        name: { es: 'Panorama para carrusel', en: 'Carousel panorama' },
        description: {
          es: 'Reparte una imagen ancha en cuadros que continúan al deslizar.',
          en: 'Split a wide picture into squares that continue with each swipe.',
        },
      },
      {
        id: 'camera-angle-change',
        name: { es: 'Otro ángulo de cámara', en: 'Another camera angle' },
        description: {
          es: 'Muestra la misma escena desde otro ángulo.',
          en: 'Show the same scene from another angle.',
        },
      },
    ],
  },
  {
    category: 'tools',
    inputs: ['text'],
    output: 'image',
    apps: [
      {
        id: 'icon-set-maker',
        name: { es: 'Juego de iconos', en: 'Icon set' },
        description: {
          es: 'Dibuja un juego de iconos del mismo estilo para los temas que escribas.',
          en: 'Draw icons of one style for the topics that you write.',
        },
      },
    ],
  },
];
