const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// The same transform options as the app's.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});

module.exports = config;
