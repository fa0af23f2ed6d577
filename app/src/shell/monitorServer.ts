// Acts when it is loaded: import it bare.
import '../platform/abortReasons';

import { startMobileMonitoring } from './startUp';

startMobileMonitoring();
