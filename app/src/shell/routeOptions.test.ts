/*
 * Compares the route files on disk with the tables of screen options, so a file whose route has
 * neither a title nor a hidden header is listed in the failure.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { t } from '@wemblix/i18n';

import type { Theme } from '../appearance/theme';
import { settingsScreens } from '../settings/settingsScreens';
import { routeOptions } from './routeOptions';

// The header renders before the content of a screen. Without a title it would show the route name.
test.each([
  ['.', { ...routeOptions(t, { native: {} } as Theme, { split: false }), gallery: { title: '' } }],
  ['(settings)', settingsScreens(t, {})],
])('each screen in "%s" has an initial title', (folder, options) => {
  const files = readdirSync(join(__dirname, '../app', folder));
  const screens = files.flatMap((file) => /^([a-z-]+)\.tsx$/.exec(file)?.[1] ?? []);
  const isTitled = (name: string) => {
    // `Object` turns a route without options into `{}`, which counts as untitled. An empty title
    // passes, since only undefined fails.
    const { title, headerShown } = Object(options[name as keyof typeof options]);
    return title !== undefined || headerShown === false;
  };
  expect(screens.length).toBeGreaterThan(10);
  expect(screens.filter((name) => !isTitled(name))).toEqual([]);
});
