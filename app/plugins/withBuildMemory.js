const { withGradleProperties } = require('expo/config-plugins');

const NAME = 'org.gradle.jvmargs';

/** Release builds shrink code and resources, which needs more memory than Expo's default. */
module.exports = function withBuildMemory(config) {
  return withGradleProperties(config, (mod) => {
    const others = mod.modResults.filter(({ key }) => key !== NAME);
    const value = '-Xmx4096m -XX:MaxMetaspaceSize=1024m';
    mod.modResults = [...others, { type: 'property', key: NAME, value }];
    return mod;
  });
};
