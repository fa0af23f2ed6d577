const { withGradleProperties } = require('expo/config-plugins');

const SETTINGS = {
  // Release builds shrink code and resources, which needs more memory than Expo's default.
  'org.gradle.jvmargs': '-Xmx4096m -XX:MaxMetaspaceSize=1024m',
  // React Native's decoder allocates as much memory as a GIF asks for. Without it, Android decodes
  // GIFs, and they don't move.
  'expo.gif.enabled': 'false',
};

/** Changes `gradle.properties`. */
module.exports = function withBuildSettings(config) {
  return withGradleProperties(config, (mod) => {
    mod.modResults = [
      ...mod.modResults.filter(({ key }) => !(key in SETTINGS)),
      ...Object.entries(SETTINGS).map(([key, value]) => ({ type: 'property', key, value })),
    ];
    return mod;
  });
};
