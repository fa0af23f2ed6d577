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

test('a page may load the library of the server and nothing else', () => {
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

/** What the page tells the app when the boot script runs in it with such a library. */
async function messagesWith(library: object | undefined): Promise<unknown[]> {
  const messages: unknown[] = [];
  const svg = { style: {}, viewBox: { baseVal: { width: 101 } } };
  const holder = {
    innerHTML: '',
    querySelector: () => svg,
    getBoundingClientRect: () => ({ height: 40.2 }),
  };
  const window = {
    mermaid: library,
    ReactNativeWebView: { postMessage: (text: string) => messages.push(parseDiagramMessage(text)) },
  };
  const script = diagramBootScript('graph </script>', chatMermaidConfig(lightTokens, 'light'));
  expect(script).not.toContain('</script>');
  expect(runInNewContext(script, { window, document: { getElementById: () => holder } })).toBe(
    true,
  );
  await new Promise((resolve) => setTimeout(resolve));
  if (holder.innerHTML) expect(svg.style).toEqual({ minWidth: '81px' });
  return messages;
}

const library = {
  initialize: () => {},
  parse: async (source: string) => source === 'graph </script>',
  render: async () => ({ svg: '<svg></svg>' }),
};
const refuse = () => {
  throw new Error('refused');
};

test.each([
  ['draws', library, { type: 'drawn', height: 41 }],
  ['has no library', undefined, { type: 'failed' }],
  ['can’t start it', { ...library, initialize: refuse }, { type: 'failed' }],
  ['finds the source invalid', { ...library, parse: async () => false }, { type: 'failed' }],
  ['can’t read the source', { ...library, parse: refuse }, { type: 'failed' }],
  ['can’t draw', { ...library, render: refuse }, { type: 'failed' }],
])('a page that %s says so', async (_, page, message) => {
  expect(await messagesWith(page)).toEqual([message]);
});

test.each([
  ['{"type":"drawn","height":10000}', { type: 'drawn', height: 10_000 }],
  ['{"type":"drawn","height":10000.5}', { type: 'failed' }],
  ['{"type":"drawn","height":0}', null],
  ['{"type":"drawn","height":"9"}', null],
  ['null', null],
  ['x', null],
])('hears %s', (text, message) => {
  expect(parseDiagramMessage(text)).toEqual(message);
});

test('takes the colours of the chat', () => {
  const { darkMode, themeVariables } = chatMermaidConfig(darkTokens, 'dark', { surface: '#123' });
  expect([darkMode, themeVariables.darkMode, themeVariables.background]).toEqual([
    true,
    true,
    '#123',
  ]);
});

test('makes a picture of a drawn diagram', () => {
  const svg =
    '<svg width="100%" viewBox="0 0 10.5 20" style="max-width: 10.5px; color: red"><title> A &amp; B </title></svg>';
  const image = mermaidSvgImage(svg, 'Diagram')!;
  expect(image).toMatchObject({ width: 11, height: 20, alt: 'A & B' });
  expect(decodeURIComponent(image.src)).toContain(
    '<svg width="10.5" height="20" viewBox="0 0 10.5 20" style="color: red">',
  );
  expect(mermaidSvgImage('<svg viewBox="0 0 0 1">', '')).toBeNull();
});
