/*
 * Holds the texts and ids of the apps for video effects as plain data, in two exports of different
 * shape. `videoSwapApps` is a single group, whose apps take a video and an image, while
 * `effectApps` is a list of groups. The list doesn't contain the single group, so code that wants
 * all the effects has to combine both. All the groups here give a video and differ only in their
 * inputs: a video, a video with a text, a text alone, or an image.
 */
import type { HostedAppGroup } from './hostedApp';

/** Apps that insert the content of an image into a video. */
export const videoSwapApps: HostedAppGroup = {
  category: 'effects',
  inputs: ['video', 'image'],
  output: 'video',
  apps: [
    {
      id: 'character-swap',
      name: { es: 'Cambio de personaje', en: 'Character swap' },
      description: {
        es: 'Pon a la persona de la foto en el papel de quien actúa en el video.',
        en: 'Give the person in the photo the role of the actor in the video.',
      },
    },
    {
      id: 'motion-transfer',
      name: { es: 'Movimiento prestado', en: 'Borrowed motion' },
      description: {
        es: 'Haz que la persona de la foto repita los movimientos del video.',
        en: 'Make the person in the photo repeat the movements of the video.',
      },
    },
    {
      id: 'video-background-swap',
      name: { es: 'Nuevo fondo para tu video', en: 'New background for your video' },
      description: {
        es: 'Cambia el fondo del video por el lugar de la foto.',
        en: 'Replace the background of the video with the place in the photo.',
      },
    },
    {
      id: 'video-outfit-change',
      name: { es: 'Cambio de ropa en video', en: 'Outfit change on video' },
      description: {
        es: 'Viste a la persona del video con la ropa de la foto.',
        en: 'Dress the person in the video in the clothes from the photo.',
      },
    },
  ],
};

/**
 * The inputs separate apps that sound alike: `video-object-remover` needs just the video, whereas
 * `edit-video-with-words` also needs a text that says what to change. Three ids serve as previews
 * of studio apps: `behind-the-scenes` for `studio-broll-scene`, `orbit-transition` for
 * `studio-match-transition` and `explainer-video` for `studio-explainer`. If one is renamed only
 * here, the studio app keeps asking for the old id, while the renamed app looks for a preview
 * under the new one and gets undefined until `previewKinds` has it. No id of this list has an
 * image editor prompt, which fits the video output.
 */
export const effectApps: readonly HostedAppGroup[] = [
  {
    category: 'effects',
    inputs: ['video'],
    output: 'video',
    apps: [
      {
        id: 'video-relighting',
        name: { es: 'Nueva luz para tu video', en: 'New light for your video' },
        description: {
          es: 'Cambia la luz del video a la de una tarde dorada.',
          en: 'Change the light of the video to that of a golden afternoon.',
        },
      },
      {
        id: 'slow-motion',
        name: { es: 'Cámara lenta', en: 'Slow motion' },
        description: {
          es: 'Alarga el momento con una cámara lenta fluida.',
          en: 'Stretch the moment with smooth slow motion.',
        },
      },
      {
        id: 'video-to-animation',
        name: { es: 'De video a dibujo animado', en: 'From video to cartoon' },
        description: {
          es: 'Convierte la toma en un dibujo animado y conserva el movimiento.',
          en: 'Turn the take into a cartoon and keep its movement.',
        },
      },
      {
        id: 'video-upscaler',
        name: { es: 'Video más nítido', en: 'Sharper video' },
        description: {
          es: 'Da más resolución al video y afina sus detalles.',
          en: 'Give the video more resolution and finer details.',
        },
      },
      {
        id: 'weather-change',
        name: { es: 'Cambio de clima', en: 'Change of weather' },
        description: {
          es: 'Añade lluvia, nieve o niebla a un video grabado con buen tiempo.',
          en: 'Add rain, snow or fog to a video that was shot in fair weather.',
        },
      },
      {
        id: 'video-object-remover',
        name: { es: 'Quitar objetos del video', en: 'Remove objects from video' },
        description: {
          es: 'Quita del video lo que no debía salir.',
          en: 'Remove from the video what should not be there.',
        },
      },
    ],
  },
  {
    category: 'effects',
    inputs: ['video', 'text'],
    output: 'video',
    apps: [
      {
        id: 'edit-video-with-words',
        name: { es: 'Edita tu video con palabras', en: 'Edit your video with words' },
        description: {
          es: 'Cambia en el video lo que describas y deja lo demás igual.',
          en: 'Change what you describe in the video and leave the rest.',
        },
      },
    ],
  },
  {
    category: 'effects',
    inputs: ['text'],
    output: 'video',
    apps: [
      {
        id: 'explainer-video',
        name: { es: 'Video explicativo', en: 'Explainer video' },
        description: {
          es: 'Explica una idea con una escena sencilla y clara.',
          en: 'Explain an idea with one simple, clear scene.',
        },
      },
      {
        id: 'short-film-scene',
        name: { es: 'Escena de cortometraje', en: 'Short film scene' },
        description: {
          es: 'Filma la escena que escribas con luz y encuadre de cine.',
          en: 'Film the scene that you write with the light and framing of cinema.',
        },
      },
    ],
  },
  {
    category: 'effects',
    inputs: ['image'],
    output: 'video',
    apps: [
      {
        id: 'behind-the-scenes',
        name: { es: 'Detrás de cámaras', en: 'Behind the scenes' },
        description: {
          es: 'Muestra el set, las luces y al equipo que toman tu foto.',
          en: 'Show the set, the lights and the crew that take your photo.',
        },
      },
      {
        id: 'orbit-transition',
        name: { es: 'Transición en órbita', en: 'Orbit transition' },
        description: {
          es: 'Gira alrededor del motivo hasta llegar a una escena nueva.',
          en: 'Circle the subject until a new scene comes into view.',
        },
      },
      {
        id: 'dolly-zoom',
        name: { es: 'Efecto vértigo', en: 'Dolly zoom' },
        description: {
          es: 'Mantén quieto el motivo mientras el fondo se aleja.',
          en: 'Hold the subject still while the background falls away.',
        },
      },
      {
        id: 'crash-zoom',
        name: { es: 'Acercamiento repentino', en: 'Crash zoom' },
        description: {
          es: 'Acerca la cámara de golpe hasta el detalle que importa.',
          en: 'Rush the camera in to the detail that matters.',
        },
      },
      {
        id: 'drone-flight',
        name: { es: 'Vuelo de dron', en: 'Drone flight' },
        description: {
          es: 'Sobrevuela el lugar de la foto y descubre lo que hay alrededor.',
          en: 'Fly over the place in the photo and discover what lies around it.',
        },
      },
      {
        id: 'frozen-moment',
        name: { es: 'Instante detenido', en: 'Frozen moment' },
        description: {
          es: 'Detén la acción mientras la cámara avanza entre sus partes.',
          en: 'Freeze the action while the camera moves through it.',
        },
      },
      {
        id: 'day-to-night',
        name: { es: 'Del día a la noche', en: 'From day to night' },
        description: {
          es: 'Deja pasar el día en segundos hasta que se enciendan las luces.',
          en: 'Let the day pass in seconds until the lights come on.',
        },
      },
      {
        id: 'four-seasons',
        name: { es: 'Las cuatro estaciones', en: 'Four seasons' },
        description: {
          es: 'Haz pasar las cuatro estaciones por el lugar de la foto.',
          en: 'Let all four seasons pass over the place in the photo.',
        },
      },
      {
        id: 'tiny-world',
        name: { es: 'Mundo en miniatura', en: 'Tiny world' },
        description: {
          es: 'Convierte la escena en una maqueta con figuras que se mueven.',
          en: 'Turn the scene into a scale model with figures that move.',
        },
      },
      {
        id: 'sketch-comes-alive',
        name: { es: 'El dibujo cobra vida', en: 'A sketch comes alive' },
        description: {
          es: 'Haz que el dibujo salga del papel y se mueva.',
          en: 'Let the drawing rise from the paper and move.',
        },
      },
      {
        id: 'moving-photo',
        name: { es: 'Foto en movimiento', en: 'Moving photo' },
        description: {
          es: 'Mueve solo el agua, el humo o las hojas y deja quieto lo demás.',
          en: 'Move only the water, smoke or leaves and keep the rest still.',
        },
      },
      {
        id: 'underwater-scene',
        name: { es: 'Bajo el agua', en: 'Under water' },
        description: {
          es: 'Sumerge la escena y deja pasar peces y rayos de luz.',
          en: 'Sink the scene under water with passing fish and rays of light.',
        },
      },
      {
        id: 'light-trails',
        name: { es: 'Estelas de luz', en: 'Light trails' },
        description: {
          es: 'Rodea el motivo de estelas de luz que siguen su forma.',
          en: 'Surround the subject with trails of light that follow its shape.',
        },
      },
      {
        id: 'paper-unfolding',
        name: { es: 'Papel que se despliega', en: 'Unfolding paper' },
        description: {
          es: 'Despliega la escena como un libro de papel recortado.',
          en: 'Unfold the scene like a pop-up book.',
        },
      },
      {
        id: 'walk-into-picture',
        name: { es: 'Entrar en la foto', en: 'Walk into the picture' },
        description: {
          es: 'Cruza el marco y avanza hacia el interior de la foto.',
          en: 'Step through the frame and walk on into the photo.',
        },
      },
      {
        id: 'particle-burst',
        name: { es: 'Nube de partículas', en: 'Particle burst' },
        description: {
          es: 'Deshaz el motivo en partículas y vuelve a formarlo.',
          en: 'Scatter the subject into particles and form it again.',
        },
      },
      {
        id: 'mirror-transition',
        name: { es: 'Transición por el espejo', en: 'Mirror transition' },
        description: {
          es: 'Entra en un reflejo y sal de él en otra escena.',
          en: 'Enter a reflection and leave it in another scene.',
        },
      },
      {
        id: 'growing-plants',
        name: { es: 'Plantas que crecen', en: 'Growing plants' },
        description: {
          es: 'Cubre la escena de plantas que crecen y florecen en segundos.',
          en: 'Cover the scene with plants that grow and bloom in seconds.',
        },
      },
    ],
  },
];
