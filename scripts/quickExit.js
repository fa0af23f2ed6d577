// Preloaded in Jest's workers. Before it exits, Node frees the whole heap, which takes so long that
// Jest reports a leak.
if (process.send) process.on('exit', (code) => process.reallyExit(code));
