import { typeScale } from '@wemblix/client/appearance';
import {
  holdLinkFavicon,
  linkFavicon,
  linkFaviconKey,
  loadLinkFavicon,
  registeredSite,
  setLinkFavicon,
  subscribeLinkFavicons,
} from '@wemblix/client/markdown';
import { Image } from 'expo-image';
import { useContext, useEffect, useSyncExternalStore } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

import { InlineBox } from '../ui/inlineBox';
import { LinkFaviconsContext, LinkFaviconsPausedContext } from './markdownContexts';

/** Returns the favicon of a link's site, which is loaded while the link is visible. */
function useLinkFavicon(address: string) {
  const source = useContext(LinkFaviconsContext);
  const isPaused = useContext(LinkFaviconsPausedContext);
  const site = registeredSite(address);
  const key = linkFaviconKey(source?.endpoint, site);
  const icon = useSyncExternalStore(subscribeLinkFavicons, () => linkFavicon(key));

  useEffect(() => (site ? holdLinkFavicon(key) : undefined), [site, key]);
  useEffect(() => {
    if (source && site && !isPaused) loadLinkFavicon(key, () => source.load(site));
  }, [source, site, isPaused, key]);

  const unusable = () => {
    if (site) setLinkFavicon(key, null);
  };
  return { icon: site && icon, globe: source?.globe, unusable };
}

interface LinkFaviconProps {
  href: string;
  /** Background of the icon: many favicons are designed for white pages. */
  plate: StyleProp<ViewStyle>;
  /** Color of the fallback icon. */
  color: string;
}

/** Favicon before a web link, inline with its text. */
export function LinkFavicon({ href, plate, color }: LinkFaviconProps) {
  const { icon, globe, unusable } = useLinkFavicon(href);
  return (
    <InlineBox
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      width={SIZE + 4}
      height={SIZE}
      drop={(SIZE - CAPITAL_HEIGHT * typeScale.body.fontSize) / 2}
    >
      <View style={[styles.tile, icon ? plate : null]}>
        {icon ? (
          <Image
            source={icon}
            contentFit="contain"
            style={styles.icon}
            // Sites without a favicon often return a 1×1 image.
            onLoad={({ source }) => {
              if (source.width <= 1 || source.height <= 1) unusable();
            }}
            onError={unusable}
          />
        ) : (
          globe?.(color)
        )}
      </View>
    </InlineBox>
  );
}

const SIZE = 18;
/** Average height of a capital letter relative to the font size. */
const CAPITAL_HEIGHT = 0.7;

const styles = StyleSheet.create({
  tile: {
    width: SIZE,
    height: SIZE,
    padding: 1,
    borderRadius: 5,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
  icon: { width: '100%', height: '100%' },
});
