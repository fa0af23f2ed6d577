export { NewSpace as default } from '../spaces/newSpaceScreen';
