import { Fragment, type ReactNode } from 'react';
import { jsxs } from 'react/jsx-runtime';

/**
 * Renders a list whose items never move, so it needs no keys. Calls `jsxs` directly, since long
 * texts have more items than `createElement` can take as arguments.
 */
export const inOrder = (pieces: readonly ReactNode[]): ReactNode =>
  jsxs(Fragment, { children: pieces });
