// npm run build: writes the release bundles to app/dist.
import { exportApp, install } from './project.mjs';

install();
for (const platform of ['web', 'android']) console.log(`${platform}: ${exportApp(platform)}`);
