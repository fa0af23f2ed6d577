/** The native build contains the font. */
export const keepIconFont = (): void => {};
