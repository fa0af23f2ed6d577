// Side-effect module: starts the watchdog on import.
import { startMobileStartupWatchdog } from './startUp';

startMobileStartupWatchdog();
