/*
 * Holds the HTML of sample pages and writes six of them for one bot. `guestList` builds its page
 * from a version number: version 1 shows three guests, version 3 all five, and higher ones add
 * nothing. `fillPages` stores each page with a single version and reuses the first guest list for
 * four titles.
 */
import type { World } from './world';

// Pages as rendered by `pageScript`: HTML with buttons that send requests to the app by
// `data-reply`, `data-copy` and `data-link`.

const GUESTS = [
  'Lindholm &amp; Daughters',
  'Harbour Supplies',
  'The neighbours',
  'Corner Store',
  'The rowing club',
];
/**
 * The seats follow from the position: 2 for the first guest, 10 for the fifth. The name is
 * inserted as HTML, so it must already be escaped, like `&amp;` above.
 */
const guest = (name: string, index: number) =>
  `<li><label><input type="checkbox"> ${name} <small>${2 * index + 2} seats</small></label></li>`;

/** Each version contains one more guest. */
export const guestList = (version: number) => `<h1>Guest list</h1>
<p>Forty seats, Thursday at six. Tap whoever is coming.</p>
<ul class="picks">
${GUESTS.slice(0, version + 2)
  .map(guest)
  .join('\n')}
</ul>
<p><button data-reply="Invite the neighbours and Lindholm &amp; Daughters">Send to chat</button>
<button data-copy="Lindholm &amp; Daughters, The neighbours">Copy names</button>
<button data-link="https://maps.example/harbour">Show the way</button></p>`;

/**
 * The rows add up to the amount in the text and the meter: 900 + 640 + 300 = 1840. Change all
 * three together.
 */
export const BUDGET = `<h1>Budget</h1>
<p>$1,840 of $2,400 are spent.</p>
<meter value="1840" max="2400"></meter>
<table>
  <tr><td>Room</td><td>$900</td></tr>
  <tr><td>Chairs</td><td>$640</td></tr>
  <tr><td>Flowers</td><td>$300</td></tr>
</table>
<p><button data-reply="Can we spend less on flowers?">Ask about it</button></p>`;

/** Requests the camera and opens a dialog, both without a tap. The dialog needs one. */
const PHOTO_WALL = `<h1>Photo wall</h1>
<p id="camera">Requesting the camera…</p>
<p><button id="delete">Delete photos</button></p>
<p id="answer"></p>
<script>
  const show = (id, text) => { document.getElementById(id).textContent = text; };
  const askToDelete = () => show('answer', confirm('Delete?') ? 'Deleted' : 'Not deleted');
  document.getElementById('delete').onclick = askToDelete;
  Promise.resolve()
    .then(() => navigator.mediaDevices.getUserMedia({ video: true }))
    .then(() => 'The camera is on', () => 'No access to the camera')
    .then((outcome) => show('camera', outcome));
  askToDelete();
</script>`;

const DAY_MS = 24 * 60 * 60_000;

/** Adds several pages of one bot. */
export function fillPages(world: World) {
  const pages = {
    Budget: BUDGET,
    'Photo wall': PHOTO_WALL,
    Menu: guestList(1),
    Music: guestList(1),
    'Packing list': guestList(1),
    'Seating plan': guestList(1),
  };
  // The order of the keys sets id, age and pin. Budget becomes `page-1`, one day old and pinned;
  // the seating plan becomes `page-6`, six days old. Inserting a title renumbers those after it.
  for (const [index, [title, code]] of Object.entries(pages).entries()) {
    const time = new Date(Date.now() - (index + 1) * DAY_MS).toISOString();
    const pinned = index === 0;
    world.pages.write({
      id: `page-${index + 1}`,
      title,
      botId: 'bot-mira',
      pinned,
      versions: [code],
      createdAt: time,
      updatedAt: time,
    });
  }
}
