// Compares names of sounds in Spanish and English, ignoring the order of words.

/** Synonyms by group. The first one represents the group. */
const SYNONYMS = [
  [
    'portazo',
    'golpe de puerta',
    'golpe de una puerta',
    'puerta que se cierra de golpe',
    'cierre brusco de puerta',
    'door slam',
    'slamming door',
    'door slamming',
  ],
  ['barrido', 'barrido de aire', 'air whoosh', 'air swoosh', 'whoosh', 'swoosh'],
  ['clic', 'click'],
  ['teclado', 'keyboard'],
  ['campana', 'bell'],
  ['burbuja', 'bubble'],
  ['notificacion', 'notificación', 'notification'],
  ['aplausos', 'applause'],
  ['latido', 'heartbeat'],
  ['metalico', 'metalica', 'metálico', 'metálica', 'metal', 'metallic'],
  ['madera', 'wood', 'wooden'],
  ['suave', 'soft'],
  ['fuerte', 'loud'],
  ['corto', 'corta', 'short'],
  ['doble', 'double'],
];
const groupOf = new Map(SYNONYMS.flatMap((group) => group.map((name) => [name, group] as const)));

const FILLERS = /\b(?:sound effect|efecto de sonido|sonido de)\b/g;
const STOP_WORDS = ['un', 'una', 'el', 'la', 'de', 'del', 'the', 'a', 'an', 'of'];
/** With one of these words, the order of the other words matters. */
const ORDER_WORDS = ['antes', 'despues', 'luego', 'then', 'before', 'after', 'followed'];

const longestFirst = [...groupOf.keys()].sort((a, b) => b.length - a.length);
const KNOWN_NAMES = new RegExp(`\\b(?:${longestFirst.join('|')})\\b`, 'g');

/** Removes accents and punctuation, and converts to lowercase. */
export const normalizeAudioTitle = (text: string): string =>
  text
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** Returns the same key for all names of a sound. */
export function soundIdentity(name: string): string {
  const words = normalizeAudioTitle(name)
    .replace(FILLERS, ' ')
    .replace(KNOWN_NAMES, (known) => groupOf.get(known)![0]!)
    .split(' ')
    .filter((word) => word && !STOP_WORDS.includes(word));
  if (!words.some((word) => ORDER_WORDS.includes(word))) words.sort();
  return words.join(' ');
}

/** All synonyms of a known sound, including the given name. */
export const soundNameAlternatives = (name: string): string[] => [...(groupOf.get(name) ?? [])];
