/*
 * Checks the folio computed from an id, including trimmed and blank ids, and that a folio is found
 * in text only as a separate word.
 */
import { extractSupportFolio, formatSupportFolio } from './supportFolio';

test.each([
  ['abc', 'SOP-20331'],
  [' abc ', 'SOP-20331'],
  [' ', 'SOP-12197'],
])('formats the folio of "%s"', (id, folio) => {
  expect(formatSupportFolio(id)).toBe(folio);
});

test.each([
  ['Re: sop-12345 follow-up, SOP-54321', 'SOP-12345'],
  ['(SOP-12345)', 'SOP-12345'],
  ['SOP-123456 XSOP-12345 SOP-12345_ SOP-1234', null],
  [undefined, null],
])('extracts the folio from "%s"', (text, folio) => {
  expect(extractSupportFolio(text)).toBe(folio);
});
