import fc from 'fast-check';

// The same cases in every run: a commit passes or fails by what it changes. Another seed finds others.
fc.configureGlobal({ seed: Number(process.env.SEED ?? 1) });

export { fc };
