const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const withChunks = require('./metro.chunks');

const config = getDefaultConfig(__dirname);
const isDesk = process.env.KELTO_TARGET === 'desk';

// The service, the journeys and the build's own folders are not part of any bundle.
const outside = ['backend', 'e2e', 'scripts', 'dist', 'android', '.kelto'];
const blocked = outside.map(
  (room) => new RegExp(`^${escape(path.join(__dirname, room))}[\\\\/].*`),
);

if (isDesk) {
  // The phone on the desk is the phone's app drawn in a browser window: it takes the simulated
  // face of each capability and leaves out the browser-only twins of screens and layouts.
  config.resolver.sourceExts = ['simulated.ts', 'simulated.tsx', ...config.resolver.sourceExts];
  for (const room of ['screens', 'start']) {
    blocked.push(new RegExp(`^${escape(path.join(__dirname, room))}[\\\\/].*\\.web\\.tsx?$`));
  }
}

// In the browser a module runs when it is first used, and not when it is imported: most of what a
// screen imports waits for a finger. On phones some set up the system's notices as they load.
config.transformer.getTransformOptions = async (_entries, { platform }) => ({
  transform: {
    experimentalImportSupport: true,
    inlineRequires: platform === 'web' && !isDesk,
  },
});

// The router takes every file that could be a screen, also those that only browsers show.
config.resolver.resolveRequest = (context, name, platform) =>
  platform === 'android' && name.endsWith('.web.tsx')
    ? { type: 'empty' }
    : context.resolveRequest(context, name, platform);

config.resolver.blockList = [config.resolver.blockList ?? [], blocked].flat();

function escape(text) {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}

module.exports = withChunks(config);
