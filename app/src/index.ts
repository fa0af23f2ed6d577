// In this order: a fault in any step has to be caught and reported by those before it.
import './platform/randomSource';
import '@wemblix/schema/quietRefusals';
import './shell/catchEarlyErrors';
import './shell/watchStartUp';
import './shell/monitorServer';
import './shell/tidyAddress';
import '@expo/metro-runtime';

import { renderRootComponent } from 'expo-router/build/renderRootComponent';

import { Start } from './shell/start';

renderRootComponent(Start);
