/*
 * Shows the images of a Markdown text, and holds back remote ones until they may load.
 * `MarkdownImage` sorts an address into an inline source, a remote image or neither, in which case
 * only text remains. For remote images, a shared store of loaded addresses decides between the
 * picture and a placeholder; pressing the placeholder adds its address to the store, and the
 * subscribed components then check again.
 */
import {
  inlineMarkdownImageSrc,
  type MarkdownNode,
  markdownPageId,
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

import {
  MarkdownLongPressContext,
  MarkdownRendererContext,
  RemoteImagesContext,
} from './markdownContexts';
import { NativeBlockLink, NativeLink } from './markdownLinks';
import { useMarkdownStyles } from './markdownStyles';

interface FittingImageProps {
  source: string;
  alt: string;
  /** Whether it is loaded over the network. */
  isRemote?: boolean;
}

/** Fills the available width and keeps the image's aspect ratio. */
function FittingImage({ source, alt, isRemote = false }: FittingImageProps) {
  const { palette } = useContext(MarkdownRendererContext);
  // A guess of 16:9 holds the space until the image reports its size. An image of 800 by 600 then
  // changes the ratio to about 1.33, and the height follows from the width.
  const [aspectRatio, setAspectRatio] = useState(16 / 9);
  // Inline images never show the spinner. `onLoadEnd` fires after a failure too, so a broken image
  // doesn't spin forever.
  const [isLoading, setLoading] = useState(isRemote);
  return (
    <View style={[styles.fitting, { aspectRatio }]}>
      <View style={styles.wanted} />
      <Image
        source={source}
        contentFit="contain"
        style={StyleSheet.absoluteFill}
        accessible={!!alt}
        accessibilityLabel={alt || undefined}
        alt={alt}
        onLoad={({ source: { width, height } }) => {
          // A side of 0 would give a ratio of 0, Infinity or NaN, so the former ratio stays.
          if (width && height) setAspectRatio(width / height);
        }}
        onLoadEnd={() => setLoading(false)}
      />
      {isLoading && <ActivityIndicator color={palette.mutedForeground} />}
    </View>
  );
}

/**
 * Whether a remote image may load: its request reveals to the site when and where the text is read.
 */
function useRemoteImageRenders(address: string, isInRefusedLink: boolean): boolean {
  const loadsByItself = useContext(RemoteImagesContext);
  // The snapshot is a boolean, so a change in the store rerenders this component only if the
  // answer for its own address changes.
  return useSyncExternalStore(subscribeLoadedImages, () =>
    remoteImageRenders(address, loadsByItself, isInRefusedLink),
  );
}

/** An image in a bot's text. `link` is the surrounding link, if any. */
export function MarkdownImage({ node, link }: { node: MarkdownNode; link?: MarkdownNode }) {
  const styles = useMarkdownStyles();
  const { address = '', content: alt } = node;
  // Checked first because an inline source needs no network request, and so no permission.
  const inline = inlineMarkdownImageSrc(address);
  if (inline) return <FittingImage source={inline} alt={alt} />;

  // True if the address passes as a URL or names a page. Without a link it is false, which gives
  // the text the plain colour instead of the link colour.
  const isInSafeLink =
    !!link && (sanitizeMarkdownUrl(link.address ?? '') ?? markdownPageId(link.address)) !== null;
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
  /** The surrounding link is unsafe, so the image never loads. */
  rejectedLink?: boolean;
}

export function RemoteMarkdownImage(props: RemoteMarkdownImageProps) {
  const { image, alt, title, insideLink = false, rejectedLink = false } = props;
  const styles = useMarkdownStyles();
  const longPress = useContext(MarkdownLongPressContext);
  // `rejectedLink` goes into the decision itself, so it also applies when remote images load
  // without a tap.
  if (useRemoteImageRenders(image.href, rejectedLink))
    return <FittingImage source={image.href} alt={alt} isRemote />;
  // A button here would compete with the link around it, so text stands for the image.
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
      onLongPress={longPress}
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

/**
 * `||` instead of `??`, so that an empty host also falls back to the address.
 */
const linkHost = (address: string): string => webUrl(address)?.host || address;

interface LinkedRemoteImageProps {
  href: string;
  image: RemoteImage;
  alt: string;
  title?: string;
}

/** A link that contains only an image. Until the image is loaded, both have their own button. */
export function LinkedRemoteImage({ href, image, alt, title }: LinkedRemoteImageProps) {
  const styles = useMarkdownStyles();
  // Passes `false` for a refused link, so callers must only give an `href` that they have
  // accepted.
  if (useRemoteImageRenders(image.href, false))
    return (
      <NativeBlockLink href={href}>
        <FittingImage source={image.href} alt={alt} isRemote />
      </NativeBlockLink>
    );
  // Without `insideLink`, the placeholder is a button of its own. After it is pressed, the check
  // above can succeed and the image itself becomes the link.
  return (
    <View style={styles.linked_image}>
      <RemoteMarkdownImage image={image} alt={alt} title={title} />
      <NativeLink href={href} style={[styles.text, styles.link]}>
        {linkHost(href)}
      </NativeLink>
    </View>
  );
}

/**
 * Used by `FittingImage` only; the other components shadow this name with the styles of the
 * palette.
 */
const styles = StyleSheet.create({
  fitting: { width: '100%', justifyContent: 'center' },
  /** Browsers fit the bubble to its content, which otherwise has no width. */
  wanted: { width: 1000, maxWidth: '100%' },
});
