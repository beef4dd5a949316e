import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { expo } from '../builds.mjs';
import { compressSite } from '../compress.mjs';
import { compilerFingerprint } from '../inputs.mjs';
import { ROOT } from '../processes.mjs';

const FOLDER = path.join(ROOT, '.kelto', 'empty-app');

/**
 * An app with one line of text, which shows what the toolkit itself costs. Its routes are loaded
 * one by one, like ours.
 */
const FILES = {
  'package.json': JSON.stringify({
    name: 'empty',
    version: '1.0.0',
    private: true,
    main: 'expo-router/entry',
    dependencies: { expo: '*', 'expo-router': '*' },
  }),
  'app.json': JSON.stringify({
    expo: {
      name: 'Empty',
      slug: 'empty',
      scheme: 'empty',
      android: { package: 'com.example.empty' },
      web: { bundler: 'metro', output: 'single' },
      plugins: [['expo-router', { asyncRoutes: { web: true, default: false } }]],
    },
  }),
  'babel.config.js': `module.exports = (api) => {
  api.cache(true);
  return { presets: ['babel-preset-expo'] };
};`,
  'metro.config.js': `const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');
const config = getDefaultConfig(__dirname);
config.watchFolders = [path.resolve(__dirname, '../../node_modules')];
module.exports = config;`,
  'app/_layout.js': `import { Stack } from 'expo-router';
export default function Layout() {
  return <Stack />;
}`,
  'app/index.js': `import { Text, View } from 'react-native';
export default function Index() {
  return (
    <View>
      <Text>Hola</Text>
    </View>
  );
}`,
};

const OUTPUT = path.join(ROOT, 'dist', 'empty');
const STAMP = path.join(ROOT, '.kelto', 'built', 'empty');

/** Builds it for browsers and phones into `dist/empty`, once for each version of the toolkit. */
export async function buildEmptyApp() {
  const toolkit = `${compilerFingerprint({})} compressed`;
  const isFresh =
    existsSync(OUTPUT) && existsSync(STAMP) && readFileSync(STAMP, 'utf8') === toolkit;
  if (isFresh) return { code: 0, output: '' };
  for (const [name, text] of Object.entries(FILES)) {
    const file = path.join(FOLDER, name);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, text);
  }
  const built = await expo([
    'export',
    '-p',
    'web',
    '-p',
    'android',
    '--output-dir',
    OUTPUT,
    FOLDER,
  ]);
  if (built.code === 0) {
    await compressSite(OUTPUT);
    mkdirSync(path.dirname(STAMP), { recursive: true });
    writeFileSync(STAMP, toolkit);
  }
  return built;
}
