import { Gallery } from '../shell/gallery/gallery';
import { Leave } from '../ui/leaveScreen';

/** Shows all UI components in their states. For development only. */
export default __DEV__ ? Gallery : Leave;
