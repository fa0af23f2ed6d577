const preset = require('jest-expo/android/jest-preset');

// Some packages that the schemas use are published as ES modules only.
const [packages, ...others] = preset.transformIgnorePatterns;

/** @type {import('jest').Config} */
module.exports = {
  displayName: 'app',
  preset: 'jest-expo/android',
  roots: ['<rootDir>/src'],
  resolver: 'react-native-worklets/jest/resolver',
  setupFiles: ['@wemblix/schema/quietRefusals'],
  setupFilesAfterEnv: ['<rootDir>/jestSetup.js'],
  transform: { '\\.mjs$': 'babel-jest' },
  transformIgnorePatterns: [
    packages.replace('react-native|', '@orpc|@shopify|react-native|'),
    ...others,
  ],
};
