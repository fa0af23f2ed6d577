export { NewGroup as default } from '../groups/newGroupScreen';
