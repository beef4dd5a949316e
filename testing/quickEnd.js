// Jest reports a leak if a worker takes more than half a second to exit. Nothing is open then, but
// Node.js frees hundreds of megabytes piece by piece. It is quicker to exit and leave that to the
// system. Jest's configurations load this file, and the workers get it through the options of the
// process that starts them.
if (process.send) process.on('exit', (code) => process.exit(code));
else process.execArgv.push('--require', __filename);
