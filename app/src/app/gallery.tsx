import { Gallery } from '../shell/gallery/gallery';
import { GoHome } from '../ui/leaveScreen';

/** Shows all UI components in their states. For development only. */
export default __DEV__ ? Gallery : GoHome;
