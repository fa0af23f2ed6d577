/** Browsers have no such setting. */
export const keepOutOfPictures = async (): Promise<void> => {};

export const allowPictures = (): void => {};
