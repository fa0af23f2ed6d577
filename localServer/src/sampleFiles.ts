/*
 * Supplies sample files as artifacts of the world. `fillFiles` adds a set of them with staggered
 * dates, while `writePlan` and `harbourPicture` are also called by scripted replies. Text contents
 * are assembled here and encoded, because artifacts are added as base64. Dates are counted back
 * from the present, so the files look recent whenever the server runs.
 */
import { CLIP_BASE64 } from './sampleClip';
import { LONG_TEXT, PICTURE_BASE64, PICTURE_ID } from './sampleTexts';
import type { World } from './world';

const HOUR = 3_600_000;
const ago = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString();
const base64 = (text: string) => Buffer.from(text).toString('base64');

const STEPS = ['17:00 Chairs and tables', '18:00 Doors open', '18:30 A few words', '19:00 Dinner'];

/** Adds a version of the bot's plan, with one more step than the previous one. */
export function writePlan(world: World, botId: string, spaceId: string, createdAt = ago(0)) {
  const last = world.artifacts
    .listed(spaceId, botId)
    .find(({ name }) => name === 'Plan for the evening.md');
  // Two steps without an earlier plan, three after version 1, four after version 2. `STEPS` has
  // four entries, so later versions don't grow any further.
  const steps = STEPS.slice(0, (last?.version ?? 0) + 2);
  return world.artifacts.add({
    botId,
    spaceId,
    name: 'Plan for the evening.md',
    mimeType: 'text/markdown',
    description: 'Who does what, and when',
    contentBase64: base64(
      `# Plan for the evening\n\n${steps.map((step) => `- [ ] ${step}`).join('\n')}\n\n${LONG_TEXT}`,
    ),
    renews: last?.id,
    createdAt,
  });
}

/** Created on first use, since a new account has no files. */
export const harbourPicture = (world: World, spaceId: string, createdAt = ago(0)) =>
  world.artifacts.get(PICTURE_ID) ??
  world.artifacts.add({
    id: PICTURE_ID,
    name: 'Harbour.png',
    mimeType: 'image/png',
    spaceId,
    createdAt,
    contentBase64: PICTURE_BASE64,
  });

/**
 * A complete document with its own style and script. The script uses `seats` without declaring it,
 * since browsers expose an element with an id as a global variable.
 */
const SEATS = `<!doctype html><html><meta name="viewport" content="width=device-width">
<style>
  body { margin: 0; padding: 20px; font: 16px system-ui; background: #fdf8f0; color: #333 }
  button { margin: 4px; padding: 14px; border: 0; border-radius: 10px; background: #e8dcc8 }
  button.taken { background: #2a9d8f; color: white }
</style>
<h1>Seats</h1><p>Tap the seats that are taken.</p><div id="seats"></div>
<p><a href="https://harbour.example/">To the harbour</a></p>
<script>
  for (let seat = 1; seat <= 12; seat += 1) {
    const button = document.createElement('button');
    button.textContent = 'Seat ' + seat;
    button.onclick = () => button.classList.toggle('taken');
    seats.append(button);
  }
</script></html>`;

/** Creates a PDF with one page for each text. */
function pdfOf(pages: readonly string[]): string {
  // The position in this array determines the object number, starting at 1: catalog, page tree,
  // font, then a page and its content in turn. Three pages get the numbers 4, 6 and 8, their
  // contents 5, 7 and 9. An object inserted before the pages would shift these references.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, at) => `${4 + 2 * at} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
    ...pages.flatMap((text, at) => {
      // The text is put into a PDF string as it is, so it must not contain unmatched parentheses
      // or backslashes. It must also be ASCII, because `Length` counts bytes and `drawing.length`
      // counts characters.
      const drawing = `BT /F1 28 Tf 60 720 Td (${text}) Tj ET 0.96 0.63 0.24 rg 60 690 200 6 re f`;
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${5 + 2 * at} 0 R /Resources << /Font << /F1 3 0 R >> >> >>`,
        `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
      ];
    }),
  ];
  let pdf = '%PDF-1.4\n';
  const places = objects.map((object, at) => {
    // The offset is taken before the object is appended, as the table must point to its first
    // byte. Each entry has to be exactly 20 bytes long, hence the padding and the space before the
    // line break.
    const place = pdf.length;
    pdf += `${at + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  // One more than the number of objects, for the free entry 0 that begins every table.
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  // `pdf` doesn't contain the table yet, so its length is the offset at which the table starts.
  return `${pdf}${table}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${pdf.length}\n%%EOF\n`;
}

/**
 * Music has an empty last cell, so a viewer also gets to show a missing value.
 */
const BUDGET = `item,planned,spent
Room,800,800
Chairs,960,954
Music,300,
Flowers,240,86
`;
/**
 * Each scene starts where the previous one ends, and the last ends at 65, the `duration` of the
 * timeline. Change them together.
 */
const LAUNCH_SCENES = [
  { id: 'sea', name: 'The sea', start: 0, end: 20 },
  { id: 'boats', name: 'Boats come in', start: 20, end: 45.5 },
  { id: 'dinner', name: 'Dinner is served', start: 45.5, end: 65 },
];
const LAUNCH = {
  version: 1,
  title: 'Launch',
  width: 1080,
  height: 1920,
  fps: 30,
  duration: 65,
  scenes: LAUNCH_SCENES,
};
const EMPTY_ZIP = 'UEsFBgAAAAAAAAAAAAAAAAAAAAAAAA==';

/** One file for each kind of viewer in the app. */
export function fillFiles(world: World) {
  const spaceId = 'space-home';
  const files: [botId: string, name: string, mimeType: string, contentBase64: string][] = [
    ['bot-juno', 'launch.timeline.json', 'application/json', base64(JSON.stringify(LAUNCH))],
    ['bot-otto', 'Receipts 2025.zip', 'application/zip', EMPTY_ZIP],
    ['bot-otto', 'Budget.csv', 'text/csv', base64(BUDGET)],
    ['bot-juno', 'Sunrise at the harbour.mp4', 'video/mp4', CLIP_BASE64],
    [
      'bot-otto',
      'Invoices of September.pdf',
      'application/pdf',
      base64(
        pdfOf([
          'Invoice 114: Corner Store',
          'Invoice 115: Harbour Supplies',
          'Invoice 116: Lindholm',
        ]),
      ),
    ],
    ['bot-mira', 'Seats.html', 'text/html', base64(SEATS)],
  ];
  files.forEach(([botId, name, mimeType, contentBase64], index) => {
    // With six files, the first is 120 hours old and the last 20.
    const createdAt = ago(20 * (files.length - index));
    world.artifacts.add({ botId, spaceId, name, mimeType, contentBase64, createdAt });
  });
  // Oldest first, because each call looks up the plan written before it and renews that one.
  for (const hours of [9, 5, 2]) writePlan(world, 'bot-mira', spaceId, ago(hours));
}
