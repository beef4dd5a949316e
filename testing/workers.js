const { totalmem } = require('node:os');

// A test process grows to 1.5 GB. The system and the developer's other programs need the rest.
const MEMORY_FOR_EACH = 2.5 * 1024 ** 3;

/**
 * Returns how many test processes may run side by side: as many as `wanted`, but fewer if memory is
 * short. A container may have less memory than its machine.
 */
module.exports = function workers(wanted) {
  const memory = Math.min(totalmem(), process.constrainedMemory() || Infinity);
  return Math.max(1, Math.min(wanted, Math.floor(memory / MEMORY_FOR_EACH)));
};
