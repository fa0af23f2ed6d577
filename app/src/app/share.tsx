export { ShareRoute as default } from '../inbox/shareScreen';
