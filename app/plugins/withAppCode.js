const { cpSync } = require('node:fs');
const { join } = require('node:path');
const {
  AndroidConfig,
  withAndroidManifest,
  withDangerousMod,
  withMainActivity,
  withMainApplication,
} = require('expo/config-plugins');

const PACKAGE = 'com.wemblix.android';

/**
 * Configuration changes that the activity handles without a restart. `density` is missing: after it
 * has changed, React Native would keep the size of its texts.
 */
const HANDLED_CHANGES = [
  'fontScale',
  'navigation',
  'fontWeightAdjustment',
  'colorMode',
  'touchscreen',
];

/** Features that the app can do without. Google Play would hide it from devices that lack one. */
const OPTIONAL_FEATURES = ['camera', 'camera.autofocus', 'microphone', 'touchscreen'];

const activityChanges = [
  ['import com.facebook.react.ReactActivity\n', `import ${PACKAGE}.AppActivity\n`],
  [': ReactActivity()', ': AppActivity()'],
  ['Bundle?) {\n', 'Bundle?) {\n    prepareIntent(savedInstanceState)\n'],
];

const applicationChanges = [
  [
    'import com.facebook.react.ReactHost\n',
    `import com.facebook.react.ReactHost
import com.facebook.react.modules.network.OkHttpClientProvider
import ${PACKAGE}.AppNetwork
`,
  ],
  [
    'super.onCreate()\n',
    `super.onCreate()
    OkHttpClientProvider.setOkHttpClientFactory(AppNetwork)
`,
  ],
];

/** Adds the Kotlin files of this folder to the Android project. */
module.exports = function withAppCode(config) {
  withDangerousMod(config, [
    'android',
    (mod) => {
      const sources = join(mod.modRequest.platformProjectRoot, 'app/src/main/java');
      cpSync(__dirname, join(sources, ...PACKAGE.split('.')), {
        recursive: true,
        filter: (file) => !file.endsWith('.js'),
      });
      return mod;
    },
  ]);
  withAndroidManifest(config, (mod) => {
    const { $: activity } = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults);
    const changes = activity['android:configChanges'].split('|');
    activity['android:configChanges'] = [...new Set([...changes, ...HANDLED_CHANGES])].join('|');
    mod.modResults.manifest['uses-feature'] = OPTIONAL_FEATURES.map((name) => ({
      $: { 'android:name': `android.hardware.${name}`, 'android:required': 'false' },
    }));
    return mod;
  });
  withMainActivity(config, replaceIn(activityChanges));
  return withMainApplication(config, replaceIn(applicationChanges));
};

const replaceIn = (changes) => (mod) => {
  const file = mod.modResults;
  if (file.contents.includes(PACKAGE)) return mod;
  for (const [old, replacement] of changes) {
    if (!file.contents.includes(old))
      throw new Error(`${file.path} has no "${old.trim()}" any more`);
    file.contents = file.contents.replace(old, replacement);
  }
  return mod;
};
