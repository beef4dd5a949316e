// Keep React Native's own `fetch` on phones. Expo's reports a lost connection like any other error,
// and treats an answer that breaks off as complete.
process.env.EXPO_PUBLIC_USE_RN_FETCH = '1';

module.exports = (api) => {
  api.cache(true);
  return {
    presets: ['babel-preset-expo'],
    // The bundler handles `import()`, but the tests' environment doesn't support it.
    env: { test: { plugins: ['@babel/plugin-transform-dynamic-import'] } },
  };
};
