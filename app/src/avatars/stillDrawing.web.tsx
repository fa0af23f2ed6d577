/** In browsers, `svg` renders SVG elements directly. */
export { MascotDrawing as StillDrawing } from './mascotDrawing';
