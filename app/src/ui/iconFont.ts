/** The phone has the font in its package. */
export const keepIconFont = (): void => {};
