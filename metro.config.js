const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const withChunks = require('./metro.chunks');

const config = getDefaultConfig(__dirname);
const isDesk = process.env.KELTO_TARGET === 'desk';

// The service, the browser tests and the build's own folders are not part of any bundle.
const outside = ['backend', 'e2e', 'scripts', 'dist', 'android', '.kelto'];
const blocked = outside.map(
  (room) => new RegExp(`^${escape(path.join(__dirname, room))}[\\\\/].*`),
);

if (isDesk) {
  // The simulated phone is the phone's app in a browser window. It uses the simulated version of
  // each capability, and leaves out the screens and layouts that are only for browsers.
  config.resolver.sourceExts = ['simulated.ts', 'simulated.tsx', ...config.resolver.sourceExts];
  for (const room of ['screens', 'start']) {
    blocked.push(new RegExp(`^${escape(path.join(__dirname, room))}[\\\\/].*\\.web\\.tsx?$`));
  }
}

// In browsers, run a module when it is first used, not when it is imported, since most of what a
// screen imports isn't needed before a touch. Not on phones, where some modules set up
// notifications as soon as they are loaded.
config.transformer.getTransformOptions = async (_entries, { platform }) => ({
  transform: {
    experimentalImportSupport: true,
    inlineRequires: platform === 'web' && !isDesk,
  },
});

// The router includes every file that could be a screen, even those that only browsers show.
config.resolver.resolveRequest = (context, name, platform) =>
  platform === 'android' && name.endsWith('.web.tsx')
    ? { type: 'empty' }
    : context.resolveRequest(context, name, platform);

config.resolver.blockList = [config.resolver.blockList ?? [], blocked].flat();

function escape(text) {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}

module.exports = withChunks(config);
