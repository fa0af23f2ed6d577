const { existsSync, readdirSync, readFileSync, writeFileSync } = require('node:fs');
const { dirname, join } = require('node:path');

const PAGE = join(__dirname, '../assets/pdfViewer.html');

const script = (file) => `<script type="module">${readFileSync(file, 'utf8')}</script>`;

/** Maps the characters of Chinese, Japanese and Korean fonts. PDFs don't use UTF-8 and UTF-32. */
function characterMaps() {
  const folder = join(dirname(require.resolve('pdfjs-dist/package.json')), 'cmaps');
  const names = readdirSync(folder).filter((name) => !/UTF(8|32)|LICENSE/.test(name));
  return Object.fromEntries(
    names.map((name) => [name, readFileSync(join(folder, name), 'base64')]),
  );
}

/** Writes the page in which the app shows PDFs: one file, since that page may load nothing. */
exports.writePdfViewer = () => {
  const page = `<!DOCTYPE html><meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<style>
  body { margin: 0; padding: 8px; display: grid; gap: 8px }
  canvas { width: 100%; background: white; box-shadow: 0 0 2px #0006 }
</style>
${script(require.resolve('pdfjs-dist/legacy/build/pdf.worker.min.mjs'))}
${script(require.resolve('pdfjs-dist/legacy/build/pdf.min.mjs'))}
<script>const characterMaps = ${JSON.stringify(characterMaps())}</script>
${script(join(__dirname, 'viewer.js'))}`;
  if (!existsSync(PAGE) || readFileSync(PAGE, 'utf8') !== page) writeFileSync(PAGE, page);
};
