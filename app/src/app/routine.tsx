export { RoutineScreen as default } from '../routines/routineScreen';
