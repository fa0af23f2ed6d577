export { useAppReturn } from '../server/appReturn';
