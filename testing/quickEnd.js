// Jest gives a worker half a second to end, and calls what takes longer a leak. Nothing is open then:
// Node.js clears the worker's memory piece by piece, hundreds of megabytes. Leaving it to the system is
// quicker. The configurations bring this; workers get it with the options of the process that starts them.
if (process.send) process.on('exit', (code) => process.exit(code));
else process.execArgv.push('--require', __filename);
