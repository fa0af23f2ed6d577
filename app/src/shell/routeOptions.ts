import type { t as translate } from '@wemblix/i18n';
import type { NativeStackNavigationOptions } from 'expo-router';

import type { Theme } from '../appearance/theme';
import { sheetHeaderOptions } from './sheetHeaderOptions';

type RouteOptions = Readonly<Record<string, NativeStackNavigationOptions>>;

/**
 * Titles and presentation by route. Routes that are missing here use the defaults. `spaceName` is
 * part of the titles of lists that would otherwise seem to contain all spaces.
 */
export function routeOptions(
  t: typeof translate,
  { native }: Theme,
  { split, spaceName }: { split: boolean; spaceName?: string },
): RouteOptions {
  const inSpace = (title: string) => (spaceName ? `${title} – ${spaceName}` : title);
  const bare = { headerShown: false } as const;
  const modal = { presentation: 'modal', gestureEnabled: true } as const;
  const sheet = {
    presentation: 'formSheet',
    // Browsers round the sheets by default, Android doesn't.
    sheetCornerRadius: 24,
  } as const;
  const tallSheet = { ...sheet, sheetAllowedDetents: [0.6, 1] };
  const fittedSheet = { ...sheet, sheetAllowedDetents: 'fitToContents' } as const;
  const grouped = { contentStyle: { backgroundColor: native.groupedPage } };
  // Beside the inbox, a chat replaces the previous one without animation.
  const chat = split ? ({ animation: 'none' } as const) : {};

  return {
    index: { ...bare, title: 'Wemblix' },
    search: { ...bare, presentation: 'card' },
    share: bare,
    'sign-in': bare,
    '(settings)': { ...bare, ...grouped, presentation: 'card' },
    server: { ...bare, ...tallSheet, title: t('Server') },
    'new-group': {
      ...modal,
      // The name comes first, since the buttons beside the title often cut off its end.
      title: [spaceName, t('New group chat')].filter(Boolean).join(' – '),
    },
    'new-space': { ...modal, title: t('New private space'), headerBackVisible: false },
    'new-organization': { ...sheetHeaderOptions, ...grouped, ...fittedSheet },
    'join-team': { ...sheetHeaderOptions, ...grouped, ...fittedSheet },
    artifacts: { title: inSpace(t('Artifacts')) },
    artifact: { title: t('Artifact') },
    pages: { title: t('Pages') },
    page: { ...bare, presentation: 'fullScreenModal', title: t('Page') },
    'page-share': { ...sheetHeaderOptions, ...grouped, ...tallSheet },
    'group-thread': { ...chat, title: t('Group') },
    'group-settings': { title: t('Group settings') },
    'peer-chat': { title: '' },
    'bot-profile': { title: t('Profile') },
    'bot-settings': { title: t('Chat settings') },
    'bot-model': { title: t('Model') },
    thread: { ...chat, title: t('Thread') },
    routines: { title: t('Routines') },
    routine: { title: t('Routine') },
    board: { title: inSpace(t('Board')) },
    computer: { title: t('Computer') },
    '+not-found': { title: '' },
    image: {
      ...bare,
      presentation: 'transparentModal',
      animation: 'fade',
      contentStyle: { backgroundColor: 'transparent' },
    },
  };
}
