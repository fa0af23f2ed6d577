/*
 * Registers a machine under a new capability, then recognizes and answers the requests that carry
 * it. The page reads the text from an event stream and, if opened for control, posts key commands.
 * Those change the machine's text, and its change event goes out to each open stream, so a typed
 * letter appears only after this round trip. The registered desktops are shared by the whole
 * process.
 */
import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { Computer } from './computers';

// Serves the desktop of a computer as a web page with an editable or read-only text. Access
// requires only the address.

type Kind = 'view' | 'control';

const desktops = new Map<string, { machine: Computer; kind: Kind }>();

/** Returns the path of a page that shows the computer until the given time. */
export function openDesktop(machine: Computer, kind: Kind, until: number): string {
  // The expiry time is part of the capability, so answerDesktop can read it back:
  // 1700000000000.<uuid> split at the dot gives the milliseconds. A UUID contains no dots.
  const capability = `${until}.${randomUUID()}`;
  desktops.set(capability, { machine, kind });
  return `/novnc/session/${kind}/${capability}/desktop`;
}

/**
 * The three parts are siblings, so the page's relative addresses "events" and "keys" keep the
 * capability. The kind in the path isn't captured; the registered one decides.
 */
const PATH = /^\/novnc\/session\/(?:view|control)\/([^/]+)\/(desktop|events|keys)$/;

interface DesktopRequest {
  capability: string;
  /** Name of the request for `failNext` and `hold`: the path without its secret part. */
  name: string;
}

export function desktopRequest(path: string): DesktopRequest | undefined {
  // Without a match, the empty array leaves both values undefined. A path ending in
  // view/abc/events gives capability abc and name novnc/events.
  const [, capability, part] = PATH.exec(path) ?? [];
  return capability ? { capability, name: `novnc/${part}` } : undefined;
}

export function answerDesktop(
  { capability, name }: DesktopRequest,
  body: string,
  response: ServerResponse,
) {
  const desktop = desktops.get(capability);
  const [until] = capability.split('.');
  // Unknown and expired capabilities get the same answer.
  if (!desktop || Number(until) < Date.now()) return response.writeHead(404).end();
  const { machine, kind } = desktop;
  if (name === 'novnc/keys') {
    // A page opened for control isn't enough: once the user has given control back, its keys are
    // refused with 403.
    const isAllowed = kind === 'control' && machine.controlledFor !== null;
    if (isAllowed) machine.type(JSON.parse(body));
    return response.writeHead(isAllowed ? 204 : 403).end();
  }
  // Placed after the keys, so only the page and its stream depend on the running state.
  if (machine.state !== 'running') return response.writeHead(503).end();
  if (name === 'novnc/events') return sendText(machine, response);
  response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' });
  return response.end(pageFor(kind));
}

function sendText(machine: Computer, response: ServerResponse) {
  const send = () => {
    // JSON escapes line breaks, which would otherwise split the event. A machine that has left the
    // running state ends the stream at its next change.
    if (machine.state === 'running') response.write(`data: ${JSON.stringify(machine.text())}\n\n`);
    else response.end();
  };
  response.writeHead(200, { 'content-type': 'text/event-stream' });
  machine.news.on('change', send);
  // Otherwise closed pages would leave listeners behind, and the emitter has no limit that would
  // warn of them.
  response.once('close', () => machine.news.off('change', send));
  // Sends the current text at once; the page reports itself as connected on this first event.
  send();
}

/**
 * The kind is inserted into the script as a literal true or false, so a view page installs no
 * keyboard. Commands are chained on one promise to arrive in typing order, and a failed one is
 * swallowed so that later ones still go out. The first stream error closes the stream instead of
 * letting EventSource reconnect, and is reported as "failed" or "disconnected" depending on
 * whether text had arrived. Keys with longer names, such as ArrowLeft, are ignored unless listed
 * in names.
 */
const pageFor = (kind: Kind) => `<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Desktop</title>
<style>
  html, body { margin: 0; height: 100%; background: #14213d; overflow: hidden }
  body { display: flex; align-items: center; justify-content: center }
  main { outline: 0; width: min(100vw, 160vh); aspect-ratio: 16 / 10; position: relative; font-size: min(2.6vw, 4.2vh);
    background: linear-gradient(160deg, #33658a, #86bbd8 60%, #f6ae2d); font-family: system-ui, sans-serif }
  section { position: absolute; inset: 8% 10% 16%; display: flex; flex-direction: column;
    background: #fff; border-radius: .6em; overflow: hidden; box-shadow: 0 .6em 2em #0006 }
  h1 { margin: 0; padding: .4em .9em; font-size: .9em; background: #e8eaed; color: #333 }
  pre { flex: 1; margin: 0; padding: .8em .9em; font: inherit; color: #111; white-space: pre-wrap;
    overflow-wrap: anywhere; display: flex; flex-direction: column-reverse; overflow: hidden }
  pre span { margin-bottom: auto } pre span::after { content: '▏' }
  footer { position: absolute; inset: auto 0 0; padding: .35em .9em; background: #0008; color: #fff; font-size: .8em }
</style>
<main tabindex="0"><section><h1>Notes</h1><pre><span id="text"></span></pre></section><footer>Wemblix</footer></main>
<script>
  var app = window.ReactNativeWebView || { postMessage: function (text) { if (parent !== window) parent.postMessage(text, '*'); } };
  function tell(state) { app.postMessage(JSON.stringify({ wembletScreen: state })); }

  tell('connecting');
  var isConnected = false;
  var stream = new EventSource('events');
  stream.onmessage = function (event) {
    document.getElementById('text').textContent = JSON.parse(event.data);
    if (!isConnected) tell('connected');
    isConnected = true;
  };
  stream.onerror = function () {
    stream.close();
    tell(isConnected ? 'disconnected' : 'failed');
  };

  if (${kind === 'control'}) {
    var typed = Promise.resolve();
    window.wembletComputerKeyboard = {
      run: function (command) {
        typed = typed
          .then(function () { return fetch('keys', { method: 'POST', body: JSON.stringify(command) }); })
          .catch(function () {});
      },
    };
    var names = { Enter: 'Return', Tab: 'Tab', Backspace: 'Backspace', Escape: 'Escape' };
    if (!window.__wembletNativeKeys) addEventListener('keydown', function (event) {
      if (event.ctrlKey || event.metaKey || event.isComposing) return;
      var name = names[event.key];
      if (!name && Array.from(event.key).length > 1) return;
      event.preventDefault();
      window.wembletComputerKeyboard.run(name ? { type: 'key', name: name } : { type: 'text', text: event.key });
    });
  }
</script></html>`;
