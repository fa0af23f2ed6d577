// Runs in the page that shows a PDF, before the library that reads it. The app hands the file over
// in pieces and then asks for it to be shown.

/** Larger pictures stay empty on some phones. */
const MAX_PIXELS = 16_000_000;
/** Short files are drawn twice as fine, to stay sharp when zoomed. Others would need too much memory. */
const MAX_FINE_PAGES = 3;

const pieces = [];
/** Canvases near the view whose pages aren't drawn yet. */
const waiting = new Set();
/** The page that is being drawn. */
let current;
let pdf;

// The library iterates over streams, which WebViews older than version 124 don't support.
ReadableStream.prototype[Symbol.asyncIterator] ??= async function* () {
  const reader = this.getReader();
  for (let read = await reader.read(); !read.done; read = await reader.read()) yield read.value;
};

/**
 * Web views only have this class in secure contexts. Without it, the library decodes JPEG images in
 * JavaScript, which takes seconds for a scanned page on slow phones.
 */
window.ImageDecoder = class {
  static isTypeSupported = async (type) => type === 'image/jpeg';
  constructor({ data, type }) {
    this.file = new Blob([data], { type });
  }
  async decode() {
    // The PDF defines the color space, not the image.
    return { image: await createImageBitmap(this.file, { colorSpaceConversion: 'none' }) };
  }
  close() {}
};

// Faster than `Uint8Array.from`, which takes seconds for a large file on slow phones.
function bytesOf(base64) {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at += 1) bytes[at] = text.charCodeAt(at);
  return bytes;
}

/** The page can't load files, so it contains those that the library requests. */
class BinaryDataFactory {
  async fetch({ filename }) {
    if (!libraryFiles[filename]) throw new Error(`Missing ${filename}`);
    return bytesOf(libraryFiles[filename]);
  }
}

window.addPiece = (base64) => pieces.push(bytesOf(base64));

window.showPdf = async () => {
  const tell = (outcome) => window.ReactNativeWebView.postMessage(outcome);
  try {
    const data = await new Blob(pieces.splice(0)).arrayBuffer();
    pdf = await globalThis.pdfjsLib.getDocument({
      data,
      BinaryDataFactory,
      isEvalSupported: false,
      isImageDecoderSupported: true,
    }).promise;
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
      if (isIntersecting) waiting.add(target);
    }
    drawWaiting();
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
  waiting.delete(canvas);
  if (current?.canvas === canvas) {
    current.isCancelled = true;
    current.drawing?.cancel();
  }
  canvas.width = 0;
}

/**
 * Draws one page after another, and visible ones first: on slow phones, a scan takes seconds and
 * over 100 MB until it is drawn.
 */
async function drawWaiting() {
  if (current) return;
  while (waiting.size > 0) {
    const [canvas] = [...waiting].sort((one, other) => distance(one) - distance(other));
    waiting.delete(canvas);
    current = { canvas };
    await draw(current).catch(() => {});
  }
  current = undefined;
}

/** Returns how far the canvas is from the middle of the view. */
function distance(canvas) {
  const { top, bottom } = canvas.getBoundingClientRect();
  return Math.abs(top + bottom - innerHeight);
}

async function draw(wanted) {
  const { canvas } = wanted;
  const page = await pdf.getPage(Number(canvas.dataset.page));
  const text = await page.getTextContent();
  if (wanted.isCancelled) return;

  const size = page.getViewport({ scale: 1 });
  setShape(canvas, size);
  // Twice as fine as the screen where that is coarse: people zoom in.
  const fineness = Math.max(2, devicePixelRatio) * (pdf.numPages > MAX_FINE_PAGES ? 1 : 2);
  const sharp = (canvas.clientWidth * fineness) / size.width;
  const largest = Math.sqrt(MAX_PIXELS / (size.width * size.height));
  const viewport = page.getViewport({ scale: Math.min(sharp, largest) });
  canvas.width = viewport.width;
  canvas.height = viewport.height;
  // For screen readers.
  canvas.textContent = text.items.map(({ str }) => str).join(' ');
  wanted.drawing = page.render({ canvas, viewport });
  // Frees the decoded images. The library would keep them, up to 50 MB for each scanned page.
  await wanted.drawing.promise.finally(() => page.cleanup());
}
