export { RoutinesScreen as default } from '../routines/routinesScreen';
