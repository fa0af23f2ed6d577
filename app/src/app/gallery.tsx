import { Gallery } from '../shell/gallery/gallery';
import { GoHome } from '../ui/leaveScreen';

/** Every control in its states, for those who work on them. */
export default __DEV__ ? Gallery : GoHome;
