// Creates pictures of bots for notifications.
import { type BotAvatarSet, isBotAvatarValue, parseBotAvatarValue } from '@wemblix/schema/bots';
import { lightTokens } from '../../src/appearance/tokens';
import { WEMBLET_AVATAR_VARIANT_NAMES, wembletAvatarArt } from '../../src/avatars/classicAvatarArt';
import { heritageAvatarArt, heritageAvatarPaint } from '../../src/avatars/heritageAvatarArt';
import {
  LOGO_AVATAR_BODY_Y,
  LOGO_AVATAR_EYES,
  LOGO_AVATAR_VIEWBOX,
  LOGO_BODY_PATH,
  logoAvatarEyeInk,
  logoAvatarPaint,
  logoAvatarTraits,
} from '../../src/avatars/logoAvatarBody';
import {
  avatarEyeRects,
  type EyeGeometry,
  ORGANIC_AVATAR_EYES,
  ORGANIC_AVATAR_VIEWBOX,
  organicAvatarEyeTilt,
  organicAvatarPath,
} from '../../src/avatars/organicAvatarShapes';
import { botEyeInk, resolvePersonaColorDef } from '../../src/avatars/personaColors';
import { avatarIdentitySeed } from '../../src/avatars/seededChoice';
import {
  SHIPPED_BOT_AVATAR_EYES,
  SHIPPED_BOT_AVATAR_VIEWBOX,
  shippedBotAvatarShapePath,
} from '../../src/avatars/shippedAvatarShapes';

export interface PicturedBot {
  id: string;
  /** The avatar value. */
  color: string;
  avatarSet?: BotAvatarSet;
}

/**
 * Returns a photo value unchanged. Otherwise it resolves a colour and shape, lets pictureOf build
 * the SVG markup and wraps that in a data URL. An invalid value doesn't fail but gets a drawn
 * avatar.
 */
export function notificationAvatarSource({ id, color: value, avatarSet }: PicturedBot): string {
  // For an invalid value avatar stays undefined, so the kind checks below fall through to a
  // drawing without a chosen shape.
  const avatar = isBotAvatarValue(value) ? parseBotAvatarValue(value, avatarSet) : undefined;
  if (avatar?.kind === 'image') return value;

  const hasColor = avatar?.kind === 'color' || avatar?.kind === 'shape';
  // The raw value goes in when no colour was parsed, but only the resolved hex is used, so the
  // rest of it can't reach the markup.
  const color = resolvePersonaColorDef(id, hasColor ? avatar.color : value).hex;
  const shape = avatar?.kind === 'shape' ? avatar.shapeIndex : undefined;
  const markup = pictureOf(id, color, avatarSet, shape);
  // The # of a hex colour would start a URL fragment and cut the picture off, so the markup is
  // percent-encoded.
  return `data:image/svg+xml,${encodeURIComponent(markup)}`;
}

function pictureOf(id: string, color: string, set: BotAvatarSet | undefined, shape?: number) {
  const classicCount = WEMBLET_AVATAR_VARIANT_NAMES.length;
  // In this set, numbers past the classic variants continue into the heritage art. With 6 classic
  // variants, 5 stays classic and 8 becomes heritage shape 2. The first heritage shape is 0, hence
  // the comparisons with undefined.
  const heritageShape =
    set === 'wemblet' && shape !== undefined && shape >= classicCount
      ? shape - classicCount
      : undefined;
  if (set === 'mesoamerica' || heritageShape !== undefined) {
    return picture(LOGO_AVATAR_VIEWBOX, heritageFigure(id, color, heritageShape ?? shape));
  }
  if (set === 'wemblet') return picture(LOGO_AVATAR_VIEWBOX, classicFigure(id, color, shape));
  // Must come after the two sets above, which number their shapes differently. A chosen shape also
  // wins over the plain mascot of the classic set.
  if (shape !== undefined) return picture(SHIPPED_BOT_AVATAR_VIEWBOX, shippedShape(color, shape));
  if (set === 'classic') return picture(LOGO_AVATAR_VIEWBOX, plainMascot(id, color));
  return picture(ORGANIC_AVATAR_VIEWBOX, organicShape(id, color));
}

type Attributes = Record<string, string | number | undefined>;

/**
 * Writes one SVG element. Undefined attributes are left out, but 0 is kept. Children are inserted
 * verbatim, so they must already be markup.
 */
function element(name: string, attributes: Attributes, ...children: string[]): string {
  const written = Object.entries(attributes)
    .filter(([, value]) => value !== undefined)
    .map(([attribute, value]) => ` ${attribute}="${value}"`)
    .join('');
  return children.length > 0
    ? `<${name}${written}>${children.join('')}</${name}>`
    : `<${name}${written}/>`;
}

const picture = (viewBox: string, body: string) =>
  element('svg', { xmlns: 'http://www.w3.org/2000/svg', width: 96, height: 96, viewBox }, body);

const path = (d: string, fill: string, opacity?: string | number, transform?: string) =>
  element('path', { d, fill, opacity, transform });

const mascotBody = (...layers: string[]) =>
  element('g', { transform: `translate(0 ${LOGO_AVATAR_BODY_Y})` }, ...layers);

/**
 * Ellipses take radii, so an eye 8 wide and 12 high gets rx 4 and ry 6.
 */
const roundEyes = ({ width, height, leftCx, rightCx, cy }: EyeGeometry, fill: string) =>
  element(
    'g',
    { fill },
    ...[leftCx, rightCx].map((cx) => element('ellipse', { cx, cy, rx: width / 2, ry: height / 2 })),
  );

const barEyes = (eyes: EyeGeometry, fill: string) =>
  element('g', { fill }, ...avatarEyeRects(eyes).map((eye) => element('rect', eye)));

/**
 * The design's layers name their fill as a key of paint, so the same art works in any colour.
 * Layers without an opacity are opaque.
 */
function heritageFigure(id: string, color: string, shape?: number): string {
  const design = heritageAvatarArt(id, shape);
  const paint = heritageAvatarPaint(design, color);
  return mascotBody(
    ...design.layers.map((layer) => path(layer.path, paint[layer.fill], layer.opacity ?? 1)),
    roundEyes(design.eyes, paint.ink),
  );
}

function classicFigure(id: string, bodyColor: string, shape?: number): string {
  const { color } = logoAvatarTraits(id, bodyColor);
  const ink = logoAvatarEyeInk(color, lightTokens);
  const { base, light, shadow } = logoAvatarPaint(color);
  const art = wembletAvatarArt(id, shape);
  // Maps x to 100 - x, so a gill point at 20 is drawn again at 80.
  const mirrored = 'translate(100 0) scale(-1 1)';
  // SVG paints in document order: tail and gills come before the face, and the eyes come last so
  // that nothing covers them.
  return mascotBody(
    path(art.tail, shadow),
    path(art.gills, shadow),
    path(art.gillDetail, light, '.72'),
    path(art.gills, shadow, undefined, mirrored),
    path(art.gillDetail, light, '.72', mirrored),
    path(art.crest, light),
    path(art.shade, shadow),
    path(art.face, base),
    path(art.faceDetail, light, '.82'),
    path(art.blush, art.blushColor, '.75'),
    path(art.detail, ink),
    roundEyes(art.eyes, ink),
  );
}

function plainMascot(id: string, bodyColor: string): string {
  const { color } = logoAvatarTraits(id, bodyColor);
  return mascotBody(
    path(LOGO_BODY_PATH, color),
    roundEyes(LOGO_AVATAR_EYES, logoAvatarEyeInk(color, lightTokens)),
  );
}

const shippedShape = (color: string, shape: number) =>
  path(shippedBotAvatarShapePath(shape), color) +
  barEyes(SHIPPED_BOT_AVATAR_EYES, botEyeInk(color, lightTokens));

/**
 * Outline and eye tilt come from one seed of the id. The rotation applies to the eyes alone.
 */
function organicShape(id: string, color: string): string {
  const seed = avatarIdentitySeed(id);
  return (
    path(organicAvatarPath(seed), color) +
    element(
      'g',
      { transform: `rotate(${organicAvatarEyeTilt(seed)})` },
      barEyes(ORGANIC_AVATAR_EYES, botEyeInk(color, lightTokens)),
    )
  );
}
