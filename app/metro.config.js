const { getDefaultConfig } = require('expo/metro-config');

const { writePdfViewer } = require('./pdfViewer/build');

writePdfViewer();

const config = getDefaultConfig(__dirname);

// A module runs when its first name is used, not when the app starts.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});

module.exports = config;
