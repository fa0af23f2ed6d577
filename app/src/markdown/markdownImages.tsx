import {
  inlineMarkdownImageSrc,
  type MarkdownNode,
  markRemoteImageLoaded,
  type RemoteImage,
  remoteImageRenders,
  remoteMarkdownImage,
  sanitizeMarkdownUrl,
  subscribeLoadedImages,
  webUrl,
} from '@wemblix/client/markdown';
import { Image } from 'expo-image';
import { useContext, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';

import { MarkdownRendererContext, RemoteImagesContext } from './markdownContexts';
import { NativeBlockLink, NativeLink } from './markdownLinks';
import { useMarkdownStyles } from './markdownStyles';

interface FittingImageProps {
  source: string;
  alt: string;
  /** Does it come over the network? */
  isRemote?: boolean;
}

/** As wide as there is room, in the picture's own proportions. */
function FittingImage({ source, alt, isRemote = false }: FittingImageProps) {
  const { palette } = useContext(MarkdownRendererContext);
  const [proportions, setProportions] = useState(16 / 9);
  const [isLoading, setLoading] = useState(isRemote);
  return (
    <View style={[styles.fitting, { aspectRatio: proportions }]}>
      <Image
        source={source}
        contentFit="contain"
        style={StyleSheet.absoluteFill}
        accessible={!!alt}
        accessibilityLabel={alt || undefined}
        alt={alt}
        onLoad={({ source: { width, height } }) => {
          if (width && height) setProportions(width / height);
        }}
        onLoadEnd={() => setLoading(false)}
      />
      {isLoading && <ActivityIndicator color={palette.mutedForeground} />}
    </View>
  );
}

/** Whether a picture may load: its address tells whoever runs the site that, and where, it is read. */
function useRemoteImageRenders(address: string, isInRefusedLink: boolean): boolean {
  const loadsByItself = useContext(RemoteImagesContext);
  return useSyncExternalStore(subscribeLoadedImages, () =>
    remoteImageRenders(address, loadsByItself, isInRefusedLink),
  );
}

/** A picture in the text of a bot. `link` is the link around it, where there is one. */
export function MarkdownImage({ node, link }: { node: MarkdownNode; link?: MarkdownNode }) {
  const styles = useMarkdownStyles();
  const { address = '', content: alt } = node;
  const inline = inlineMarkdownImageSrc(address);
  if (inline) return <FittingImage source={inline} alt={alt} />;

  const isInSafeLink = !!link && sanitizeMarkdownUrl(link.address ?? '') !== null;
  const image = remoteMarkdownImage(address);
  const labelStyle = isInSafeLink ? styles.link : styles.plain_text;
  if (!image) return <Text style={[styles.text, labelStyle]}>{alt || address}</Text>;
  return (
    <RemoteMarkdownImage
      image={image}
      alt={alt}
      title={node.title}
      insideLink={!!link}
      rejectedLink={!!link && !isInSafeLink}
    />
  );
}

interface RemoteMarkdownImageProps {
  image: RemoteImage;
  alt: string;
  title?: string;
  insideLink?: boolean;
  /** The link around it is not safe: nothing of it loads. */
  rejectedLink?: boolean;
}

export function RemoteMarkdownImage(props: RemoteMarkdownImageProps) {
  const { image, alt, title, insideLink = false, rejectedLink = false } = props;
  const styles = useMarkdownStyles();
  if (useRemoteImageRenders(image.href, rejectedLink))
    return <FittingImage source={image.href} alt={alt} isRemote />;
  if (insideLink)
    return (
      <Text style={[styles.text, rejectedLink ? styles.plain_text : styles.link]}>
        {alt || image.host}
      </Text>
    );
  return (
    <Pressable
      role="button"
      accessibilityLabel={alt ? `${alt}, ${image.host}` : image.host}
      accessibilityHint={title}
      hitSlop={6}
      onPress={() => markRemoteImageLoaded(image.href)}
      style={styles.image_placeholder}
    >
      <View style={styles.image_placeholder_icon} />
      {alt ? (
        <Text numberOfLines={1} style={styles.image_placeholder_alt}>
          {alt}
        </Text>
      ) : null}
      <Text numberOfLines={1} style={styles.image_placeholder_host}>
        {image.host}
      </Text>
    </Pressable>
  );
}

/** What to call the place that a link leads to. */
const linkHost = (address: string): string => webUrl(address)?.host || address;

interface LinkedRemoteImageProps {
  href: string;
  image: RemoteImage;
  alt: string;
  title?: string;
}

/** A link that is nothing but a picture. Until that is loaded, each of the two has a place to tap. */
export function LinkedRemoteImage({ href, image, alt, title }: LinkedRemoteImageProps) {
  const styles = useMarkdownStyles();
  if (useRemoteImageRenders(image.href, false))
    return (
      <NativeBlockLink href={href}>
        <FittingImage source={image.href} alt={alt} isRemote />
      </NativeBlockLink>
    );
  return (
    <View style={styles.linked_image}>
      <RemoteMarkdownImage image={image} alt={alt} title={title} />
      <NativeLink href={href} style={[styles.text, styles.link]}>
        {linkHost(href)}
      </NativeLink>
    </View>
  );
}

const styles = StyleSheet.create({
  fitting: { width: '100%', justifyContent: 'center' },
});
