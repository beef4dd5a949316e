/**
 * Runs before the commands (`node -r`), which fail in older versions with messages that don't say
 * why. Use only what those versions understand.
 */
const needed = require('../package.json').engines.node.replace('>=', '');

if (process.versions.node.localeCompare(needed, 'en', { numeric: true }) < 0) {
  console.error(`Kelto needs Node.js ${needed} or newer. This is ${process.versions.node}.`);
  process.exit(1);
}
