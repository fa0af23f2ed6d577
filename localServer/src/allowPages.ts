import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';

// Pages of outside services, where a user allows them something in the browser.

interface AllowPage {
  question: string;
  allow: () => void;
}
const pages = new Map<string, AllowPage>();

const FOLDER = '/allow/';
export const isAllowPage = (path: string) => path.startsWith(FOLDER);

/** Opens a page with one question; answers its path. `allow` runs when the user presses "Allow". */
export function openAllowPage(question: string, allow: () => void): string {
  const path = FOLDER + randomUUID();
  pages.set(path, { question, allow });
  return path;
}

export function answerAllowPage(
  path: string,
  method: string | undefined,
  response: ServerResponse,
) {
  const page = pages.get(path);
  const isAllowed = method === 'POST' && page !== undefined;
  if (isAllowed) {
    pages.delete(path);
    page.allow();
  }
  const text = isAllowed
    ? 'Done. You can close this page.'
    : (page?.question ?? 'This page is gone.');
  const button = page && !isAllowed ? '<form method="post"><button>Allow</button></form>' : '';
  response.writeHead(page ? 200 : 404, { 'content-type': 'text/html; charset=utf-8' });
  response.end(`<!doctype html><meta name="viewport" content="width=device-width">
<style>body { font: 18px sans-serif; margin: 20vh auto; max-width: 20em; text-align: center }
button { font: inherit; padding: 0.6em 2em }</style>
<title>Allow</title><p>${text}</p>${button}`);
}
