import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';

// Consent pages of external services, which the user opens in a browser.

interface AllowPage {
  question: string;
  allow: () => void;
  refuse: () => void;
}
const pages = new Map<string, AllowPage>();

const FOLDER = '/allow/';
export const isAllowPage = (path: string) => path.startsWith(FOLDER);

/**
 * Creates a page with one question and returns its path. The callbacks run when a button is
 * pressed.
 */
export function openAllowPage(question: string, allow: () => void, refuse = () => {}): string {
  const path = FOLDER + randomUUID();
  pages.set(path, { question, allow, refuse });
  return path;
}

/** Presses a button of the page that was created last. */
export function answerLastPage(answer: 'allow' | 'refuse'): void {
  const [path, page] = [...pages].at(-1) ?? [];
  if (!path || !page) throw new Error('No page is open');
  pages.delete(path);
  page[answer]();
}

const REFUSE = '/refuse';

export function answerAllowPage(
  path: string,
  method: string | undefined,
  response: ServerResponse,
) {
  const isRefused = path.endsWith(REFUSE);
  const ownPath = isRefused ? path.slice(0, -REFUSE.length) : path;
  const page = pages.get(ownPath);
  const isAnswered = method === 'POST' && page !== undefined;
  if (isAnswered) {
    pages.delete(ownPath);
    page[isRefused ? 'refuse' : 'allow']();
  }
  const text = isAnswered
    ? 'Done. You can close this page.'
    : (page?.question ?? 'This page is gone.');
  const button = (label: string, action: string) =>
    `<form method="post" action="${action}"><button>${label}</button></form>`;
  const buttons =
    page && !isAnswered ? button('Allow', ownPath) + button('Refuse', ownPath + REFUSE) : '';
  response.writeHead(page ? 200 : 404, { 'content-type': 'text/html; charset=utf-8' });
  response.end(`<!doctype html><meta name="viewport" content="width=device-width">
<style>body { font: 18px sans-serif; margin: 20vh auto; max-width: 20em; text-align: center }
button { font: inherit; padding: 0.6em 2em }</style>
<title>Allow</title><p>${text}</p>${buttons}`);
}
