/** A browser takes no pictures of its pages that others could see, and lets no page forbid them. */
export const keepOutOfPictures = async (): Promise<void> => {};

export const allowPictures = (): void => {};
