/*
 * Catalogue data for apps that make pictures of people, characters and pets. The entries are split
 * into groups by what they take in and give back, because those values are stored once per group
 * and copied to each app in it. hostedCreativeApps spreads the groups in place and flattens them
 * through buildHostedCreativeApp, so the order of groups, and of apps within a group, is the order
 * of display. The ids also form the app URLs and serve as keys for the preview kind.
 */
import type { HostedAppGroup } from './hostedApp';

/**
 * All three groups share the category 'portrait' and differ in inputs or output: image to image,
 * text to image, and image to 'image-or-video'. To change what a single app accepts or returns,
 * move it to a matching group, since editing the group changes its neighbours too. Moving it also
 * moves its place on display: 'character-designer' comes after 'team-portrait' because its group
 * is second. All three outputs can be an image, so each app gets both surfaces. Output doesn't
 * decide the preview: 'virtual-presenter' can return a video, yet its id is in POSTER_ONLY_APP_IDS
 * and it maps to 'image'.
 */
export const portraitApps: readonly HostedAppGroup[] = [
  {
    category: 'portrait',
    inputs: ['image'],
    output: 'image',
    apps: [
      {
        id: 'professional-headshot',
        name: { es: 'Retrato profesional', en: 'Professional headshot' },
        description: {
          es: 'Viste a la persona de oficina y usa un fondo gris con luz de estudio.',
          en: 'Give the person office clothes, a gray backdrop and studio light.',
        },
      },
      {
        id: 'id-photo',
        name: { es: 'Foto de documento', en: 'ID photo' },
        description: {
          es: 'Centra el rostro de frente, con luz pareja y un fondo blanco liso.',
          en: 'Show the face from the front, evenly lit, on plain white.',
        },
      },
      {
        id: 'golden-hour-portrait',
        name: { es: 'Retrato al atardecer', en: 'Golden hour portrait' },
        description: {
          es: 'Ilumina a la persona con el sol bajo de la tarde y difumina el fondo.',
          en: 'Light the person with low evening sun and blur the background.',
        },
      },
      {
        id: 'new-hairstyle',
        name: { es: 'Nuevo peinado', en: 'New hairstyle' },
        description: {
          es: 'Cambia el peinado por uno corto y natural sin tocar el rostro.',
          en: 'Change the hair to a short, natural cut and leave the face as it is.',
        },
      },
      {
        id: 'formal-outfit',
        name: { es: 'Ropa de gala', en: 'Formal outfit' },
        description: {
          es: 'Viste a la persona de gala y conserva su pose y su expresión.',
          en: 'Dress the person for a gala and keep the pose and expression.',
        },
      },
      {
        id: 'black-and-white-portrait',
        name: { es: 'Retrato en blanco y negro', en: 'Black and white portrait' },
        description: {
          es: 'Pasa el retrato a blanco y negro con luz marcada de un lado.',
          en: 'Turn the portrait black and white with strong light from one side.',
        },
      },
      {
        id: 'travel-portrait',
        name: { es: 'Retrato de viaje', en: 'Travel portrait' },
        description: {
          es: 'Lleva a la persona a una calle antigua junto al mar.',
          en: 'Take the person to an old street by the sea.',
        },
      },
      {
        id: 'winter-portrait',
        name: { es: 'Retrato de invierno', en: 'Winter portrait' },
        description: {
          es: 'Viste a la persona de abrigo y rodéala de nieve que cae despacio.',
          en: 'Dress the person warmly and let snow fall around them.',
        },
      },
      {
        id: 'character-sheet',
        name: { es: 'Ficha de personaje', en: 'Character sheet' },
        description: {
          es: 'Muestra al personaje de frente, de lado y de espalda.',
          en: 'Show the character from the front, the side and the back.',
        },
      },
      {
        id: 'expression-sheet',
        name: { es: 'Nueve expresiones', en: 'Nine expressions' },
        description: {
          es: 'Muestra a la misma persona con nueve expresiones distintas.',
          en: 'Show the same person with nine different expressions.',
        },
      },
      {
        id: 'collectible-figure',
        name: { es: 'Figura de colección', en: 'Collectible figure' },
        description: {
          es: 'Convierte a la persona en una figura dentro de su caja.',
          en: 'Turn the person into a figure in its own box.',
        },
      },
      {
        id: 'cartoon-avatar',
        name: { es: 'Avatar animado', en: 'Cartoon avatar' },
        description: {
          es: 'Dibuja a la persona como un avatar amable y fácil de reconocer.',
          en: 'Draw the person as a friendly avatar that is easy to recognize.',
        },
      },
      {
        id: 'through-the-years',
        name: { es: 'A través de los años', en: 'Through the years' },
        description: {
          es: 'Imagina a la persona en su infancia, su madurez y su vejez.',
          en: 'Imagine the person as a child, an adult and a senior.',
        },
      },
      {
        id: 'royal-portrait',
        name: { es: 'Retrato de la corte', en: 'Royal portrait' },
        description: {
          es: 'Pinta a la persona como en un retrato de palacio.',
          en: 'Paint the person as in a palace portrait.',
        },
      },
      {
        id: 'astronaut-portrait',
        name: { es: 'Retrato de astronauta', en: 'Astronaut portrait' },
        description: {
          es: 'Pon a la persona un traje espacial con la Tierra al fondo.',
          en: 'Put the person in a space suit with the Earth behind.',
        },
      },
      {
        id: 'superhero-poster',
        name: { es: 'Cartel de superhéroe', en: 'Superhero poster' },
        description: {
          es: 'Convierte a la persona en la heroína o el héroe de su cartel.',
          en: 'Make the person the hero of their own poster.',
        },
      },
      {
        id: 'game-character',
        name: { es: 'Personaje de videojuego', en: 'Game character' },
        description: {
          es: 'Convierte a la persona en un personaje de aventuras.',
          en: 'Turn the person into a character of an adventure game.',
        },
      },
      {
        id: 'yearbook-portrait',
        name: { es: 'Foto de anuario', en: 'Yearbook photo' },
        description: {
          es: 'Retrata a la persona como en un anuario escolar de hace décadas.',
          en: 'Portray the person as in a school yearbook from decades ago.',
        },
      },
      {
        id: 'couple-portrait',
        name: { es: 'Retrato de pareja', en: 'Couple portrait' },
        description: {
          es: 'Reúne a dos personas en un retrato con la misma luz.',
          en: 'Bring two people together in one portrait under the same light.',
        },
      },
      {
        id: 'team-portrait',
        name: { es: 'Retratos del equipo', en: 'Team portraits' },
        description: {
          es: 'Da a los retratos de tu equipo el mismo fondo y la misma luz.',
          en: 'Give the portraits of your team the same background and light.',
        },
      },
    ],
  },
  {
    category: 'portrait',
    inputs: ['text'],
    output: 'image',
    apps: [
      {
        id: 'character-designer',
        name: { es: 'Diseño de personaje', en: 'Character designer' },
        description: {
          es: 'Crea un personaje a partir de su historia y su carácter.',
          en: 'Create a character from a backstory and a personality.',
        },
      },
    ],
  },
  {
    category: 'portrait',
    inputs: ['image'],
    output: 'image-or-video',
    apps: [
      {
        id: 'virtual-presenter',
        name: { es: 'Presentador virtual', en: 'Virtual presenter' },
        description: {
          es: 'Crea un presentador para tu marca, en foto o en video.',
          en: 'Create a presenter for your brand, as a photo or a video.',
        },
      },
      {
        id: 'pet-portrait',
        name: { es: 'Retrato de mascota', en: 'Pet portrait' },
        description: {
          es: 'Retrata a tu mascota como una estrella, en foto o en video.',
          en: 'Portray your pet as a star, as a photo or a video.',
        },
      },
      {
        id: 'cover-star',
        name: { es: 'Estrella de portada', en: 'Cover star' },
        description: {
          es: 'Pon a la persona en una portada, quieta o en movimiento.',
          en: 'Put the person on a magazine cover, still or moving.',
        },
      },
      {
        id: 'dance-pose',
        name: { es: 'Paso de baile', en: 'Dance move' },
        description: {
          es: 'Haz bailar a la persona de la foto, en una pose o en un clip.',
          en: 'Let the person in the photo dance, in one pose or a clip.',
        },
      },
    ],
  },
];
