import fc from 'fast-check';

// A fixed seed, so that a test fails only because of the change under test. Set SEED to try other
// cases.
fc.configureGlobal({ seed: Number(process.env.SEED ?? 1) });

export { fc };
