import { Fragment, type ReactNode } from 'react';
import { jsxs } from 'react/jsx-runtime';

/**
 * Pieces of a text never change places, so their order is all the key that they need. They are passed
 * on as one list: a long text has more of them than a function can take arguments.
 */
export const inOrder = (pieces: readonly ReactNode[]): ReactNode =>
  jsxs(Fragment, { children: pieces });
