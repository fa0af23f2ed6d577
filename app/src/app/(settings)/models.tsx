export { Models as default } from '../../models/modelsScreen';
