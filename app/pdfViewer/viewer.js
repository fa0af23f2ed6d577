// Runs in the page that shows a PDF, beside the library that reads it. The app hands the file over in
// pieces and then asks for it to be shown.

/** Larger pictures stay empty on some phones. */
const MAX_PIXELS = 16_000_000;

const pieces = [];
/** The pages that are being drawn. */
const drawings = new Map();
let pdf;

// The library iterates over streams, which WebViews older than version 124 don't support.
ReadableStream.prototype[Symbol.asyncIterator] ??= async function* () {
  const reader = this.getReader();
  for (let read = await reader.read(); !read.done; read = await reader.read()) yield read.value;
};

const bytesOf = (base64) => Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0));

/** The page can't load files, so it contains those that the library requests. */
class BinaryDataFactory {
  async fetch({ filename }) {
    if (!characterMaps[filename]) throw new Error(`Missing ${filename}`);
    return bytesOf(characterMaps[filename]);
  }
}

window.addPiece = (base64) => pieces.push(bytesOf(base64));

window.showPdf = async () => {
  const tell = (outcome) => window.ReactNativeWebView.postMessage(outcome);
  try {
    const data = await new Blob(pieces.splice(0)).arrayBuffer();
    const options = { isEvalSupported: false, useWasm: false, BinaryDataFactory };
    pdf = await globalThis.pdfjsLib.getDocument({ data, ...options }).promise;
    // Most files have pages of one size: the first stands in for those that were not drawn yet.
    const first = (await pdf.getPage(1)).getViewport({ scale: 1 });
    for (let number = 1; number <= pdf.numPages; number += 1) {
      const canvas = document.createElement('canvas');
      canvas.dataset.page = number;
      setShape(canvas, first);
      document.body.append(canvas);
      pagesNearView.observe(canvas);
    }
    tell('shown');
  } catch {
    tell('failed');
  }
};

const pagesNearView = new IntersectionObserver(
  (changes) => {
    for (const { target, isIntersecting } of changes) {
      clear(target);
      if (isIntersecting) draw(target).catch(() => {});
    }
  },
  // Without a root, sandboxed frames ignore the margin.
  { root: document, rootMargin: '100% 0px' },
);

// After a turn of the phone the pages have another width.
addEventListener('resize', () => {
  for (const canvas of document.querySelectorAll('canvas')) {
    pagesNearView.unobserve(canvas);
    pagesNearView.observe(canvas);
  }
});

const setShape = (canvas, { width, height }) => {
  canvas.style.aspectRatio = `${width} / ${height}`;
};

function clear(canvas) {
  drawings.get(canvas)?.cancel();
  drawings.delete(canvas);
  canvas.width = 0;
}

async function draw(canvas) {
  const wanted = { cancel() {} };
  drawings.set(canvas, wanted);
  const page = await pdf.getPage(Number(canvas.dataset.page));
  const text = await page.getTextContent();
  if (drawings.get(canvas) !== wanted) return;

  const size = page.getViewport({ scale: 1 });
  setShape(canvas, size);
  // Twice as fine as the screen where that is coarse: people zoom in.
  const sharp = (canvas.clientWidth * Math.max(2, devicePixelRatio)) / size.width;
  const largest = Math.sqrt(MAX_PIXELS / (size.width * size.height));
  const viewport = page.getViewport({ scale: Math.min(sharp, largest) });
  canvas.width = viewport.width;
  canvas.height = viewport.height;
  // For screen readers.
  canvas.textContent = text.items.map(({ str }) => str).join(' ');
  const drawing = page.render({ canvas, viewport });
  drawings.set(canvas, drawing);
  await drawing.promise;
}
