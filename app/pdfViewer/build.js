const { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } = require('node:fs');
const { basename, dirname, join } = require('node:path');

const PAGE = join(__dirname, '../dist/pdfViewer.html');

const script = (file) => `<script type="module">${readFileSync(file, 'utf8')}</script>`;

/** Lets the page run its own scripts and the library's decoders, but load nothing. */
const POLICY =
  "default-src 'none'; script-src 'unsafe-inline' 'wasm-unsafe-eval'; " +
  "style-src 'unsafe-inline'; img-src data:; font-src data:; form-action 'none'; base-uri 'none'";

/**
 * Returns the files that the library loads when a PDF needs them, by name: decoders for scans, and
 * the characters of Chinese, Japanese and Korean fonts. PDFs don't use UTF-8 and UTF-32.
 */
function libraryFiles() {
  const library = dirname(require.resolve('pdfjs-dist/package.json'));
  const maps = readdirSync(join(library, 'cmaps')).filter(
    (name) => !/UTF(8|32)|LICENSE/.test(name),
  );
  const paths = ['wasm/openjpeg.wasm', 'wasm/jbig2.wasm', ...maps.map((name) => `cmaps/${name}`)];
  return Object.fromEntries(
    paths.map((path) => [basename(path), readFileSync(join(library, path), 'base64')]),
  );
}

/** Writes the page in which the app shows PDFs: one file, since that page may load nothing. */
exports.writePdfViewer = () => {
  const page = `<!DOCTYPE html><meta http-equiv="Content-Security-Policy" content="${POLICY}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<style>
  body { margin: 0; padding: 8px; display: grid; gap: 8px }
  canvas { width: 100%; background: white; box-shadow: 0 0 2px #0006 }
</style>
<script>const libraryFiles = ${JSON.stringify(libraryFiles())}</script>
${script(join(__dirname, 'viewer.js'))}
${script(require.resolve('pdfjs-dist/legacy/build/pdf.worker.min.mjs'))}
${script(require.resolve('pdfjs-dist/legacy/build/pdf.min.mjs'))}`;
  mkdirSync(dirname(PAGE), { recursive: true });
  if (!existsSync(PAGE) || readFileSync(PAGE, 'utf8') !== page) writeFileSync(PAGE, page);
};
