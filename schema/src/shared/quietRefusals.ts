// Side-effect module: replaces valibot's default messages on import. Import it first in every
// program.
import * as v from 'valibot';

// The default messages contain the rejected value, which may be a password.
v.setGlobalMessage(({ expected, received }) => {
  if (received === 'undefined') return 'Required';
  if (expected === 'never') return 'Unknown key';
  return expected ? `Expected ${expected}` : 'Invalid value';
});
