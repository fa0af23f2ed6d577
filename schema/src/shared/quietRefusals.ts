// Acts when it is loaded: import it bare, where a program starts.
import * as v from 'valibot';

// The library's own messages quote the refused value, which may be a password.
v.setGlobalMessage(({ expected, received }) => {
  if (received === 'undefined') return 'Required';
  if (expected === 'never') return 'Unknown key';
  return expected ? `Expected ${expected}` : 'Invalid value';
});
