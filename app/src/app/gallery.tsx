import { Redirect } from 'expo-router';

import { Gallery } from '../shell/gallery/gallery';

/** Every control in its states, for those who work on them. */
export default __DEV__ ? Gallery : () => <Redirect href="/" />;
