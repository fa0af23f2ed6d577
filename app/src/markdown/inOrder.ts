import { createElement, Fragment, type ReactNode } from 'react';

/** Pieces of a text never change places, so their order is all the key that they need. */
export const inOrder = (pieces: readonly ReactNode[]): ReactNode =>
  createElement(Fragment, null, ...pieces);
