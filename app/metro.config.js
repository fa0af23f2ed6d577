const { getDefaultConfig } = require('expo/metro-config');

const { writePdfViewer } = require('./pdfViewer/build');

writePdfViewer();

const config = getDefaultConfig(__dirname);

// A module runs when its first name is used, not when the app starts.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});

// Production builds contain the value, so files cached with another one can't be used.
config.cacheVersion += process.env.EXPO_PUBLIC_DEFAULT_API ?? '';

module.exports = config;
