module.exports = (api) => {
  api.cache(true);
  return {
    presets: ['babel-preset-expo'],
    // Jest loads a module that comes later without a bundler.
    env: { test: { plugins: ['dynamic-import-node'] } },
  };
};
