// Loaded into Jest's workers. Node frees their whole heap before it exits, which takes so long that Jest
// reports a leak.
if (process.send) process.on('exit', (code) => process.reallyExit(code));
