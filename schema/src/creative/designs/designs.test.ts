/*
 * Tests the two parsers of design documents, one for a parsed value and one for the bytes of a
 * JSON file. Both report a refusal as a result with `ok` and `error` instead of throwing.
 */
import { parseDesignDocument, parseDesignDocumentJson } from './designDocument';
import { DESIGN_CANVAS_LIMITS } from './designLayers';

/**
 * Has the required base fields but no `type`, which each case adds.
 */
const layer = { id: 'l', x: 0, y: 0, width: 100, height: 50 };
const version = { artifactId: 'a', createdAt: '' };

test('only the title is required', () => {
  // The byte order mark would make a plain JSON.parse fail. The result must also have a trimmed
  // title and no `theme`.
  const text = '\ufeff{"title":" Summer ","theme":"dark"}';
  expect(parseDesignDocumentJson(new TextEncoder().encode(text))).toEqual({
    ok: true,
    document: {
      version: 1,
      title: 'Summer',
      preset: 'instagram-post',
      width: 1080,
      height: 1080,
      background: { type: 'solid', color: '#0F172A' },
      layers: [],
    },
  });
});

// The case with version 2 also has a width below the minimum of 64, so it checks that the version
// is reported first.
test.each<[string, unknown]>([
  ['title', {}],
  ['title', { title: ' ' }],
  ['document', []],
  ['document', null],
  ['version', { title: 'a', version: 2, width: 63 }],
  ['width', { title: 'a', width: 1080.5 }],
  ['layers', { title: 'a', layers: Array(101).fill({ ...layer, type: 'shape' }) }],
  ['layers.0.type', { title: 'a', layers: [{ ...layer, type: 'video' }] }],
  [
    'layers.0.fontWeight',
    { title: 'a', layers: [{ ...layer, type: 'text', text: '', fontWeight: 450 }] },
  ],
  ['brandKit', { title: 'a', brandKit: null }],
  [
    'versions.0.fitCanvasToFormat',
    { title: 'a', versions: [{ ...version, fitCanvasToFormat: false }] },
  ],
  ['versions.0.format', { title: 'a', versions: [{ ...version, format: 'custom' }] }],
])('a design is refused for its "%s"', (path, value) => {
  const result = parseDesignDocument(value);
  // The error starts with the path and a colon. If the value is accepted, `true` is compared with
  // the path and the test fails.
  expect(result.ok || result.error.split(':')[0]).toBe(path);
});

test('a file is limited in size', () => {
  const error = (bytes: Uint8Array) => {
    const result = parseDesignDocumentJson(bytes);
    return result.ok || result.error;
  };
  // One byte above the limit is refused for its size. The same zero bytes at exactly the limit get
  // as far as the JSON parser.
  expect(error(new Uint8Array(DESIGN_CANVAS_LIMITS.bytes + 1))).toBe(
    'Design document exceeds size limit.',
  );
  expect(error(new Uint8Array(DESIGN_CANVAS_LIMITS.bytes))).toBe(
    'Design document is not valid JSON.',
  );
});
