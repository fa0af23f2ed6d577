/*
 * Tests both sides of the diagram page: the strings that build it, and the parsing of what it
 * reports. The boot script is run in a Node context with a fake window, document and library, so
 * its messages take the same route through parseDiagramMessage as real ones. The remaining tests
 * cover the colors and the conversion of an SVG into an image.
 */
import { runInNewContext } from 'node:vm';
import { darkTokens, lightTokens } from '../appearance/tokens';
import {
  chatMermaidConfig,
  diagramBootScript,
  diagramDocument,
  diagramScriptUrl,
  isMermaidFence,
  mermaidSvgImage,
  parseDiagramMessage,
} from './diagramPage';

test('the page may load only the library', () => {
  // The path and query of the base are dropped, because the path of the script starts with a
  // slash.
  const script = diagramScriptUrl('https://server.example/base?a=1');
  expect(script).toBe('https://server.example/api/v1/assets/mermaid.js');
  const page = diagramDocument('https://server.example/a"&<b');
  expect(page).toContain('<script src="https://server.example/a&quot;&amp;&lt;b"></script>');
  expect(page).toContain(
    `content="default-src 'none'; script-src https://server.example/a&quot;&amp;&lt;b; style-src`,
  );
  expect([' MERMAID  title', 'mermaids', '', undefined].map(isMermaidFence)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

/** Runs the boot script with the given library, and returns the messages of the page. */
async function messagesWith(library: object | undefined): Promise<unknown[]> {
  const messages: unknown[] = [];
  // The width of 101 leads to a minimum of 81px, as 101 × 0.8 = 80.8 is rounded up. Likewise, the
  // height of 40.2 below is reported as 41.
  const svg = { style: {}, viewBox: { baseVal: { width: 101 } } };
  const holder = {
    innerHTML: '',
    querySelector: () => svg,
    getBoundingClientRect: () => ({ height: 40.2 }),
  };
  // Has no ResizeObserver, so a drawn diagram is measured once and sends a single message.
  const window = {
    mermaid: library,
    ReactNativeWebView: { postMessage: (text: string) => messages.push(parseDiagramMessage(text)) },
  };
  // The closing tag must not appear literally in the script, yet the library must receive the
  // source unchanged, which the fake parse function compares.
  const script = diagramBootScript('graph </script>', chatMermaidConfig(lightTokens, 'light'));
  expect(script).not.toContain('</script>');
  // The script ends with the expression "true", which is the result of running it.
  expect(runInNewContext(script, { window, document: { getElementById: () => holder } })).toBe(
    true,
  );
  // A timer fires after the pending promise callbacks, so the whole chain of the script has run by
  // then.
  await new Promise((resolve) => setTimeout(resolve));
  if (holder.innerHTML) expect(svg.style).toEqual({ minWidth: '81px' });
  return messages;
}

const library = {
  initialize: () => {},
  parse: async (source: string) => source === 'graph </script>',
  render: async () => ({ svg: '<svg></svg>' }),
};
/**
 * Throws synchronously. Within the promise chain this becomes a rejection, whereas initialize runs
 * before the chain and needs its own try block.
 */
const refuse = () => {
  throw new Error('refused');
};

test.each([
  ['renders', library, { type: 'drawn', height: 41 }],
  ['has no library', undefined, { type: 'failed' }],
  ['fails to start it', { ...library, initialize: refuse }, { type: 'failed' }],
  ['finds the source invalid', { ...library, parse: async () => false }, { type: 'failed' }],
  ['fails to parse the source', { ...library, parse: refuse }, { type: 'failed' }],
  ['fails to render', { ...library, render: refuse }, { type: 'failed' }],
])('a page that %s reports it', async (_, page, message) => {
  expect(await messagesWith(page)).toEqual([message]);
});

// A height just above the limit is a failure, while a zero height or one given as a string isn't a
// message at all.
test.each([
  ['{"type":"drawn","height":10000}', { type: 'drawn', height: 10_000 }],
  ['{"type":"drawn","height":10000.5}', { type: 'failed' }],
  ['{"type":"drawn","height":0}', null],
  ['{"type":"drawn","height":"9"}', null],
  ['null', null],
  ['x', null],
])('parses the message %s', (text, message) => {
  expect(parseDiagramMessage(text)).toEqual(message);
});

test('uses the colors of the chat', () => {
  const { darkMode, themeVariables } = chatMermaidConfig(darkTokens, 'dark', { surface: '#123' });
  expect([darkMode, themeVariables.darkMode, themeVariables.background]).toEqual([
    true,
    true,
    '#123',
  ]);
});

test('converts a rendered diagram into an image', () => {
  // The style has a second property, to show that removing max-width keeps the rest.
  const svg =
    '<svg width="100%" viewBox="0 0 10.5 20" style="max-width: 10.5px; color: red"><title> A &amp; B </title></svg>';
  const image = mermaidSvgImage(svg, 'Diagram')!;
  expect(image).toMatchObject({ width: 11, height: 20, alt: 'A & B' });
  expect(decodeURIComponent(image.src)).toContain(
    '<svg width="10.5" height="20" viewBox="0 0 10.5 20" style="color: red">',
  );
  // A width of zero counts as an unknown size.
  expect(mermaidSvgImage('<svg viewBox="0 0 0 1">', '')).toBeNull();
});
