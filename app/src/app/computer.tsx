export { Computer as default } from '../computer/computerScreen';
