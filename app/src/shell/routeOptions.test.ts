import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { t } from '@wemblix/i18n';

import type { Theme } from '../appearance/theme';
import { settingsScreens } from '../settings/settingsScreens';
import { routeOptions } from './routeOptions';

// The content of a screen comes after its header, which would show the name of the route until then.
test.each([
  ['.', { ...routeOptions(t, { native: {} } as Theme, { split: false }), gallery: { title: '' } }],
  ['(settings)', settingsScreens(t, {})],
])('each screen in "%s" has a title from the start', (folder, options) => {
  const files = readdirSync(join(__dirname, '../app', folder));
  const screens = files.flatMap((file) => /^([a-z-]+)\.tsx$/.exec(file)?.[1] ?? []);
  const isTitled = (name: string) => {
    const { title, headerShown } = Object(options[name as keyof typeof options]);
    return title !== undefined || headerShown === false;
  };
  expect(screens.length).toBeGreaterThan(10);
  expect(screens.filter((name) => !isTitled(name))).toEqual([]);
});
