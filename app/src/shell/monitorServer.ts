// Side-effect module: starts monitoring on import.
import '../platform/abortReasons';

import { startMobileMonitoring } from './startUp';

startMobileMonitoring();
