process.env.NODE_OPTIONS = `${process.env.NODE_OPTIONS ?? ''} --require ${JSON.stringify(require.resolve('./scripts/quickExit'))}`;

// Pure logic runs in plain Node, components run with the Android preset.
const untranspiled = '/node_modules/(?!(?:@orpc|valibot|rou3|cookie)/)';
const pure = {
  testEnvironment: 'node',
  setupFiles: ['@wemblix/schema/quietRefusals'],
  transform: { '\\.m?[jt]sx?$': ['babel-jest', { configFile: './app/babel.config.js' }] },
  transformIgnorePatterns: [untranspiled],
  moduleFileExtensions: ['ts', 'tsx', 'js', 'mjs', 'json'],
};

/** @type {import('jest').Config} */
module.exports = {
  testTimeout: 30_000,
  // Larger workers exit too slowly even then.
  workerIdleMemoryLimit: '500MB',
  reporters: ['default', '<rootDir>/scripts/summaryReporter.js'],
  projects: [
    ...['schema', 'i18n', 'client', 'localServer'].map((name) => ({
      ...pure,
      displayName: name,
      rootDir: __dirname,
      roots: [`<rootDir>/${name}`],
    })),
    '<rootDir>/app',
    { ...pure, displayName: 'e2e', rootDir: __dirname, roots: ['<rootDir>/e2e/src'] },
  ],
};
