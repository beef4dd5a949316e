// On phones React Native's `fetch` stays in place. Expo's own tells a lost connection as any other
// error, and takes an answer that breaks off for a whole one.
process.env.EXPO_PUBLIC_USE_RN_FETCH = '1';

module.exports = (api) => {
  api.cache(true);
  return {
    presets: ['babel-preset-expo'],
    // The bundler keeps `import()`; tests run in a place that doesn't know it.
    env: { test: { plugins: ['@babel/plugin-transform-dynamic-import'] } },
  };
};
