// Acts when it is loaded: import it bare.
import { startMobileStartupWatchdog } from './startUp';

startMobileStartupWatchdog();
