/** The style of a view that lies on a gradient, which is written as in CSS. */
export const onGradient = (gradient: string) => ({
  experimental_backgroundImage: gradient,
  // Browsers know it by its final name.
  ...{ backgroundImage: gradient },
});
