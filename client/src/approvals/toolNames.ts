import { runtimeText, type Translate, t } from '@wemblix/i18n';
import { BUILTIN_TOOL_NAMES } from '@wemblix/schema/bots';

/** "web_search" becomes "Web search". */
export function humanizeToolName(name: string): string {
  const words = name.replaceAll('_', ' ').trim().toLowerCase();
  return words ? words.charAt(0).toUpperCase() + words.slice(1) : name;
}

export const toolNameFromLabel = (label: string): string => label.trim().replace(/\s+/g, '_');

export const toolLabel = (name: string, translate: Translate = t): string =>
  translate(runtimeText(humanizeToolName(name)));

/** Resolves typed text to a tool name. The localized label of a built-in tool matches that tool. */
export function toolNameFromInput(text: string, translate: Translate = t): string {
  const label = text.trim().toLowerCase();
  const isMeant = (name: string) => toolLabel(name, translate).toLowerCase() === label;
  return BUILTIN_TOOL_NAMES.find(isMeant) ?? toolNameFromLabel(text);
}
