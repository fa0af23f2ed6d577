// Outlines that the mascots have in common, in their drawing of 100 by 100. What stands on both
// sides is drawn out on both: nothing is mirrored later.

/** The body under the chin; a line of shadow parts the two. */
export const BODY =
  'M35.5 60.2C40 61.6 45 62.2 50 62.2C55 62.2 60 61.6 64.5 60.2C67.5 62 68.5 64.5 68.5 67C68.5 73.8 60.5 77 50 77C39.5 77 31.5 73.8 31.5 67C31.5 64.5 32.5 62 35.5 60.2Z';
export const LEFT_PAW = 'M21.5 69.8A6.6 4.9 -40 1 1 31.7 61.4A6.6 4.9 -40 1 1 21.5 69.8Z';
export const RIGHT_PAW = 'M68.3 61.4A6.6 4.9 40 1 1 78.5 69.8A6.6 4.9 40 1 1 68.3 61.4Z';
export const PAWS = `${LEFT_PAW}${RIGHT_PAW}`;
/** A left paw that waves. */
export const RAISED_PAW =
  'M34 70C28 70.4 23.2 67.8 19.8 64C16.4 60 16.4 55.8 19.8 54.6C23.2 53.4 25.4 56.4 27.8 58.8C30 61 33 61.6 36 61.6Z';
/** A whole right arm that waves, over the body. */
export const WAVING_ARM =
  'M65.5 69.6C71.5 71 77.4 68.4 81 64C84.4 60 84.4 55.6 81.2 54.2C77.8 52.8 75.4 56 72.6 58.6C70.6 60.4 68.5 61.2 66 61.4C63.4 63.6 63.4 67.6 65.5 69.6Z';
/** Both paws a little lower. As their shadow, it tells them from a tail of the same colour. */
const PAWS_SHADOW =
  'M21.5 71.2A6.6 4.9 -40 1 1 31.7 62.8A6.6 4.9 -40 1 1 21.5 71.2ZM68.3 62.8A6.6 4.9 40 1 1 78.5 71.2A6.6 4.9 40 1 1 68.3 62.8Z';
/** A figure whose paws are elsewhere: they hold something. */
export const withoutPaws = (path: string): string =>
  [LEFT_PAW, RIGHT_PAW, RAISED_PAW, PAWS_SHADOW].reduce((rest, paw) => rest.replace(paw, ''), path);
/** Lighter patches and marks, by the place where they lie. */
export const BELLY =
  'M38.5 62.4C42 63.2 46 63.6 50 63.6C54 63.6 58 63.2 61.5 62.4C64 69 60 75 50 75C40 75 36 69 38.5 62.4Z';
export const BROW =
  'M32 27.6C36.4 22.6 43 20.2 50 20.2C57 20.2 63.6 22.6 68 27.6C62.4 24.6 56.6 23.4 50 23.4C43.4 23.4 37.6 24.6 32 27.6Z';
export const CHEEKS =
  'M24 48A6 4.2 0 1 1 36 48A6 4.2 0 1 1 24 48ZM64 48A6 4.2 0 1 1 76 48A6 4.2 0 1 1 64 48Z';
export const HEAD =
  'M50 17C67 17 81 27 81 41.5C81 53 69 60.5 50 60.5C31 60.5 19 53 19 41.5C19 27 33 17 50 17Z';
/** Head, body and paws in one colour. */
export const FIGURE = `${HEAD}${BODY}${PAWS}`;
/** What of the body lies in shadow: drawn behind it, seen around it. */
export const LOWER_SHADOW =
  'M27 59C27 50 36 45 50 45C64 45 73 50 73 59C73 70 65 78 50 78C35 78 27 70 27 59Z';
export const LOWER_SHADOW_WITH_PAWS = `${LOWER_SHADOW}${PAWS_SHADOW}`;
/** A tail with a rim, on either side. */
export const TAIL_RIGHT =
  'M58.1 67.3C70.3 69.2 82.6 62.6 88.2 51.3C92.9 57.9 91 70.1 81.6 75.8C74.1 80.5 64.7 79.5 56.2 75.8Z';
export const TAIL_RIGHT_INNER =
  'M59.1 70.5C69.4 71.4 81.6 66.4 87.6 55.6C90.1 61.3 88.2 69.2 80.1 73.7C74.1 77.3 65.6 77.1 59.1 74.3Z';
export const TAIL_LEFT = 'M42 67C29 69 16 62 10 50C5 57 7 70 17 76C25 81 35 80 44 76Z';
export const TAIL_LEFT_INNER =
  'M41 70.4C30 71.4 17 66 10.6 54.6C8 60.6 10 69 18.6 73.8C25 77.6 34 77.4 41 74.4Z';
/** Three plumes at the side of the head, and the veins on them. */
export const PLUMES_LEFT =
  'M34 35.9C30 34 25.6 32.7 22 29.9C19.4 27.8 17.1 25.1 16 21.9C15.2 19.7 15 16.5 16.8 14.9C18.4 13.7 20.9 15.5 22.3 16.9C24.7 19.2 26.1 22.4 27.8 25.3C29.9 28.7 31.9 32.4 34 35.9ZM29.6 42.1C25.6 41.7 21.5 42.2 17.7 41C14.8 40.3 11.8 38.8 10 36.4C8.6 34.8 7.6 32 8.6 30.1C9.5 28.5 12.3 28.8 14 29.4C16.8 30.4 19 32.7 21.3 34.6C24.2 37 26.8 39.6 29.6 42.1ZM30.4 49.5C26.8 51.3 23.5 54 19.7 55C16.8 55.8 13.6 55.8 11 54.6C8.9 53.8 6.7 51.8 6.7 49.6C6.7 47.8 9.2 46.8 10.9 46.5C13.9 46.1 16.8 47.2 19.7 47.6C23.2 48.2 26.8 48.9 30.4 49.5Z';
export const VEINS_LEFT =
  'M27.7 30.6C25.3 26.2 22.4 22.5 18.9 19C20.3 24 23.2 27.9 27.7 30.6ZM22.8 39.5C19.5 36.5 15.8 34.3 11.6 32.7C14.4 36.5 18 38.8 22.8 39.5ZM23.2 51C19 50.1 14.8 50 10.4 50.5C14.7 52.6 18.9 52.9 23.2 51Z';
export const PLUMES_RIGHT =
  'M66 35.9C70 34 74.4 32.7 78 29.9C80.6 27.8 82.9 25.1 84 21.9C84.8 19.7 85 16.5 83.2 14.9C81.6 13.7 79.1 15.5 77.7 16.9C75.3 19.2 73.9 22.4 72.2 25.3C70.1 28.7 68.1 32.4 66 35.9ZM70.4 42.1C74.4 41.7 78.5 42.2 82.3 41C85.2 40.3 88.2 38.8 90 36.4C91.4 34.8 92.4 32 91.4 30.1C90.5 28.5 87.7 28.8 86 29.4C83.2 30.4 81 32.7 78.7 34.6C75.8 37 73.2 39.6 70.4 42.1ZM69.6 49.5C73.2 51.3 76.5 54 80.3 55C83.2 55.8 86.4 55.8 89 54.6C91.1 53.8 93.3 51.8 93.3 49.6C93.3 47.8 90.8 46.8 89.1 46.5C86.1 46.1 83.2 47.2 80.3 47.6C76.8 48.2 73.2 48.9 69.6 49.5Z';
export const VEINS_RIGHT =
  'M72.3 30.6C74.7 26.2 77.6 22.5 81.1 19C79.7 24 76.8 27.9 72.3 30.6ZM77.2 39.5C80.5 36.5 84.2 34.3 88.4 32.7C85.6 36.5 82 38.8 77.2 39.5ZM76.8 51C81 50.1 85.2 50 89.6 50.5C85.3 52.6 81.1 52.9 76.8 51Z';
