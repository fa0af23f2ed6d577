import { runtimeText, t, type UiMessageDictionary } from '@wemblix/i18n';
import type { Page } from 'playwright-core';

/**
 * Runs in the browser, so it must be self-contained. Text is cut if it is wider than its element or
 * the window.
 */
const shownTexts = () =>
  Array.from(document.querySelectorAll<HTMLElement>('body *')).flatMap((element) => {
    const text = (element.textContent || element.getAttribute('placeholder') || '').trim();
    const { left, right, top, bottom } = element.getBoundingClientRect();
    const isSeen =
      element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
      bottom > 0 &&
      top < innerHeight;
    const isBlock = (part: Element) => getComputedStyle(part).display !== 'inline';
    if (!text || !isSeen || !isBlock(element) || Array.from(element.children).some(isBlock))
      return [];
    const isCut =
      element.scrollWidth > element.clientWidth + 1 || left < -1 || right > innerWidth + 1;
    return [{ text, isCut }];
  });

const PLACEHOLDER = /\{\w+\}/g;

/**
 * Finds texts of the app that are untranslated or cut off. Names of chats and spaces are ignored.
 */
export async function faultyTexts(
  page: Page,
  dictionary: UiMessageDictionary,
  names: readonly string[],
): Promise<string[]> {
  const patterns = Object.values(dictionary)
    .filter((text) => /\p{L}{2}/u.test(text.replace(PLACEHOLDER, '')))
    .map((text) => text.split(PLACEHOLDER).map(escaped).join('.+'));
  const isOwn = new RegExp(`^(?:${patterns.join('|')})$`);
  const shown = await page.evaluate(shownTexts);
  return shown.flatMap(({ text, isCut }) => {
    if (t(runtimeText(text)) !== text && !names.includes(text)) return `In English: ${text}`;
    return isCut && isOwn.test(text) ? `Cut: ${text}` : [];
  });
}

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
