/*
 * Holds the texts and ids of the apps for voice, music and sound as plain data. A group states the
 * category, inputs and output once, and its apps add only an id and texts in two languages. The
 * category follows the subject and not the output: dubbing and sound for a video return a video,
 * yet they belong here. None of these ids is in the list of `editorAlternativePrompt`, which
 * therefore returns undefined for them.
 */
import type { HostedAppGroup } from './hostedApp';

/**
 * Dubbing has a group of its own because it needs a target language besides the video, which
 * `sound-for-video` doesn't. Code that wants the audio apps has to test `category`, since a test
 * for the output `audio` would miss both of those. The catalog search also reads the name of the
 * category: the query "music" matches an app of this category such as `voice-cleanup`, whose own
 * English texts don't contain the word, because the category is called "Voice, music and sound".
 */
export const audioApps: readonly HostedAppGroup[] = [
  {
    category: 'audio',
    inputs: ['video', 'language'],
    output: 'video',
    apps: [
      {
        id: 'video-dubbing',
        name: { es: 'Doblaje de video', en: 'Video dubbing' },
        description: {
          es: 'Dobla el video a otro idioma y conserva la voz de quien habla.',
          en: "Dub the video into another language and keep the speaker's voice.",
        },
      },
    ],
  },
  {
    category: 'audio',
    inputs: ['video'],
    output: 'video',
    apps: [
      {
        id: 'sound-for-video',
        name: { es: 'Sonido para tu video', en: 'Sound for your video' },
        description: {
          es: 'Añade un ambiente y efectos que sigan lo que pasa en la imagen.',
          en: 'Add ambience and effects that follow what happens on screen.',
        },
      },
    ],
  },
  {
    category: 'audio',
    inputs: ['audio'],
    output: 'audio',
    apps: [
      {
        id: 'voice-cleanup',
        name: { es: 'Voz sin ruido', en: 'Noise-free voice' },
        description: {
          es: 'Quita el ruido y el eco de una grabación de voz.',
          en: 'Remove noise and echo from a voice recording.',
        },
      },
      {
        id: 'voice-changer',
        name: { es: 'Cambio de voz', en: 'Voice changer' },
        description: {
          es: 'Cambia la voz de la grabación y conserva su ritmo y su intención.',
          en: 'Change the voice in the recording and keep its pace and feeling.',
        },
      },
    ],
  },
  {
    category: 'audio',
    inputs: ['text'],
    output: 'audio',
    apps: [
      {
        id: 'text-to-speech',
        name: { es: 'Locución', en: 'Voice-over' },
        description: {
          es: 'Lee tu texto con una voz natural, lista para el video.',
          en: 'Read your text in a natural voice, ready for the video.',
        },
      },
      {
        id: 'podcast-dialogue',
        name: { es: 'Diálogo de pódcast', en: 'Podcast dialogue' },
        description: {
          es: 'Convierte tu texto en una charla entre dos voces.',
          en: 'Turn your text into a conversation between two voices.',
        },
      },
      {
        id: 'sound-effect-maker',
        name: { es: 'Efecto de sonido', en: 'Sound effect' },
        description: {
          es: 'Crea el efecto de sonido que describas.',
          en: 'Create the sound effect that you describe.',
        },
      },
      {
        id: 'background-music',
        name: { es: 'Música de fondo', en: 'Background music' },
        description: {
          es: 'Compón música instrumental que acompañe sin distraer.',
          en: 'Compose instrumental music that supports without distracting.',
        },
      },
      {
        id: 'song-maker',
        name: { es: 'Canción con tu letra', en: 'Song from your lyrics' },
        description: {
          es: 'Pon música y voz a la letra que escribas.',
          en: 'Turn the lyrics that you write into a finished song.',
        },
      },
      {
        id: 'brand-jingle',
        name: { es: 'Melodía de marca', en: 'Brand jingle' },
        description: {
          es: 'Crea una melodía breve que la gente asocie con tu marca.',
          en: 'Create a short tune that people will link to your brand.',
        },
      },
      {
        id: 'bedtime-story',
        name: { es: 'Cuento narrado', en: 'Narrated story' },
        description: {
          es: 'Narra tu cuento con calma y con sonidos suaves de fondo.',
          en: 'Tell your story in a calm voice with gentle sounds behind it.',
        },
      },
    ],
  },
];
