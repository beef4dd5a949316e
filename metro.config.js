const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const withChunks = require('./metro.chunks');

const config = getDefaultConfig(__dirname);

// The service, the journeys and the build's own folders are not part of any bundle.
const outside = ['backend', 'e2e', 'scripts', 'dist', 'android', '.kelto'];
const blocked = outside.map(
  (room) => new RegExp(`^${escape(path.join(__dirname, room))}[\\\\/].*`),
);

if (process.env.KELTO_TARGET === 'desk') {
  // The phone on the desk is the phone's app drawn in a browser window: it takes the simulated
  // face of each capability and leaves out the browser-only twins of screens and layouts.
  config.resolver.sourceExts = ['simulated.ts', 'simulated.tsx', ...config.resolver.sourceExts];
  for (const room of ['screens', 'start']) {
    blocked.push(new RegExp(`^${escape(path.join(__dirname, room))}[\\\\/].*\\.web\\.tsx?$`));
  }
}

config.resolver.blockList = [config.resolver.blockList ?? [], blocked].flat();

function escape(text) {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}

module.exports = withChunks(config);
