// A browser tells of uncaught errors by events, which the crash reports hear by themselves. The
// phone's handler must stay alone here: it is how a part of the app is found not to be loaded yet.
export {};
