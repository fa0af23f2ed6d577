// Creative apps: predefined ideas for designs and videos. About 50 KB of text, so import this
// module only where they are displayed.

import type { LocalCreativeWorkflow } from '../workflowsContract';
import { hostedCreativeApps } from './catalogue/hostedApps';
import { studioCreativeApps } from './catalogue/studioApps';
import type {
  BilingualText,
  CreativeApp,
  CreativeAppCategory,
  CreativeSurface,
} from './creativeApp';

export const CREATIVE_APP_CATEGORIES: readonly CreativeAppCategory[] = [
  { id: 'product', name: { es: 'Fotos de producto', en: 'Product photography' } },
  { id: 'mockups', name: { es: 'Maquetas', en: 'Mockups' } },
  { id: 'portrait', name: { es: 'Personaje y retrato', en: 'Character and portrait' } },
  { id: 'effects', name: { es: 'Efectos de video', en: 'Video effects' } },
  { id: 'ads', name: { es: 'Anuncios', en: 'Ad creative' } },
  { id: 'style', name: { es: 'Estilo y color', en: 'Style and color' } },
  { id: 'tools', name: { es: 'Herramientas de imagen', en: 'Image tools' } },
  { id: 'audio', name: { es: 'Voz, música y sonido', en: 'Voice, music and sound' } },
];

export const CREATIVE_APPS: readonly CreativeApp[] = [...studioCreativeApps, ...hostedCreativeApps];

export interface CreativeAppFilter {
  surface: CreativeSurface;
  /** Absent or empty for all categories. */
  category?: string;
  /** Search words. All must match. */
  query?: string;
  /** Capabilities of the bot, which its own apps require. Absent to include all apps. */
  localWorkflows?: readonly LocalCreativeWorkflow[];
  /** Language of the searched descriptions. Names are searched in both languages. */
  locale: keyof BilingualText;
}

const categoryNames = new Map(CREATIVE_APP_CATEGORIES.map(({ id, name }) => [id, name]));

/** Matching apps in the order of the catalog. */
export function filterCreativeApps(filter: CreativeAppFilter): CreativeApp[] {
  const { surface, category, query = '', localWorkflows, locale } = filter;
  const words = searchable(query).split(/\s+/).filter(Boolean);
  return CREATIVE_APPS.filter((app) => {
    if (app.workflow !== 'hosted' && localWorkflows && !localWorkflows.includes(app.workflow))
      return false;
    if (!app.surfaces.includes(surface)) return false;
    if (category && app.category !== category) return false;
    if (!words.length) return true;
    const text = searchText(app, locale);
    return words.every((word) => text.includes(word));
  });
}

function searchText({ id, name, description, category }: CreativeApp, locale: keyof BilingualText) {
  const categoryName = categoryNames.get(category);
  return searchable(
    [name.es, name.en, description[locale], categoryName?.es, categoryName?.en, id].join(' '),
  );
}

/** Removes accents and converts to lowercase. */
const searchable = (text: string) =>
  text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().trim();
