export { ImageScreen as default } from '../artifacts/imageViewer';
