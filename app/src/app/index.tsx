export { HomeRoute as default } from '../inbox/homeScreen';
