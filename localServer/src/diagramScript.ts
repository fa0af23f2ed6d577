import { createReadStream } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { join } from 'node:path';

// `npm start` and the tests run in the root folder of the project.
const LIBRARY = join(process.cwd(), 'node_modules/mermaid/dist/mermaid.min.js');

/** Serves the library that renders diagrams. */
export function sendDiagramScript(response: ServerResponse) {
  response.writeHead(200, { 'content-type': 'text/javascript; charset=utf-8' });
  return createReadStream(LIBRARY).pipe(response);
}
