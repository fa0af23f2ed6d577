// In this order: a fault in any step has to be caught and reported by those before it.
import './platform/randomSource';
import './shell/catchEarlyErrors';
import './shell/watchStartUp';
import './shell/monitorServer';
import 'expo-router/entry';
