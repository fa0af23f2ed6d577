/*
 * Draws a bot's avatar from its stored value, either as a round photo or as a colored outline with
 * two eyes. The value is parsed first, then turned into a figure whose outline, eyes and tilt
 * belong together, and the motion setting and size decide whether that figure stays still. A
 * figure that may move gets its clock and shared values from one `life` object. A single derived
 * frame drives both the body and the eyes, while the typing dots read the seconds and the morph
 * directly and appear as the body fades.
 */
import {
  AVATAR_AT_REST,
  AVATAR_MOTION_UNITS,
  AVATAR_STILL_MAX_SIZE,
  AVATAR_TYPING_DOTS,
  type AvatarMotionMode,
  avatarClock,
  avatarIdentitySeed,
  avatarLifeState,
  avatarThinkingDot,
  botEyeInk,
  type EyeGeometry,
  eyeState,
  type LiveFrame,
  liveFrame,
  ORGANIC_AVATAR_EYES,
  ORGANIC_AVATAR_VIEWBOX,
  organicAvatarEyeTilt,
  organicAvatarPath,
  resolvePersonaColorDef,
  SHIPPED_BOT_AVATAR_EYES,
  SHIPPED_BOT_AVATAR_VIEWBOX,
  shippedBotAvatarShapePath,
} from '@wemblix/client/avatars';
import { parseBotAvatarValue } from '@wemblix/schema/bots';
import { Image, Pressable, StyleSheet, View } from 'react-native';
import { type SharedValue, useAnimatedStyle, useDerivedValue } from 'react-native-reanimated';

import { useMobileTokens } from '../appearance/theme';
import { Animated } from '../ui/libraries';
import { type Live, MovingBar } from './animatedSvg';
import { type AvatarLife, useLife, usePoke, useSettling } from './avatarLife';
import { useMayMove } from './avatarStart';
import { useOnScreen } from './avatarVisibility';
import { useReducedMotion } from './reducedMotion';
import { G, Path, Svg } from './svg';

/** Parses an avatar value for avatars without a mascot. */
export function mobileBotAvatarPresentation(value: string) {
  const avatar = parseBotAvatarValue(value);
  // Other kinds, such as images, pass through untouched, so a caller has to check `kind` before it
  // reads `color` or `shapePath`.
  if (avatar.kind !== 'color' && avatar.kind !== 'shape') return avatar;
  const color = resolvePersonaColorDef('preview', avatar.color).hex;
  if (avatar.kind === 'color') return { ...avatar, color };
  return { ...avatar, color, shapePath: shippedBotAvatarShapePath(avatar.shapeIndex) };
}

interface PlainAvatarProps {
  /** The avatar value. */
  color: string;
  /**
   * Seeds the organic outline. Without it the avatar value is the seed, so two bots with the same
   * value then get the same outline.
   */
  identity?: string;
  size: number;
  status?: string | null;
  composing?: boolean;
  motion?: AvatarMotionMode;
  pokeable?: boolean;
}

interface Figure {
  viewBox: string;
  path: string;
  fill: string;
  eyes: EyeGeometry;
  eyeInk: string;
  /** Rotation of the eyes in degrees. */
  tilt: number;
}

/** Avatar without a mascot: a photo, or a shape with eyes that turns into typing dots. */
export function LegacyBotAvatar(avatar: PlainAvatarProps) {
  const { color, identity, size, motion = 'static' } = avatar;
  const tokens = useMobileTokens();
  const shown = mobileBotAvatarPresentation(color);
  if (shown.kind === 'image') {
    const round = { width: size, height: size, borderRadius: size / 2 };
    return (
      <Image
        source={{ uri: shown.imageUrl }}
        style={[round, { backgroundColor: tokens.secondary }]}
      />
    );
  }

  // For the kind `other`, the raw avatar value itself serves as the fill.
  const fill = shown.kind === 'other' ? color : shown.color;
  const eyeInk = botEyeInk(fill, tokens);
  // `||` also skips empty strings, which `??` would keep as a seed.
  const seed = avatarIdentitySeed(identity || color || '#8B5CF6');
  // Only `shape` uses the shipped outlines; `color` and `other` both get an organic one. View box,
  // path and eyes share one coordinate system, so they have to be swapped together.
  const figure: Figure =
    shown.kind === 'shape'
      ? {
          viewBox: SHIPPED_BOT_AVATAR_VIEWBOX,
          path: shown.shapePath,
          fill,
          eyes: SHIPPED_BOT_AVATAR_EYES,
          eyeInk,
          tilt: 0,
        }
      : {
          viewBox: ORGANIC_AVATAR_VIEWBOX,
          path: organicAvatarPath(seed),
          fill,
          eyes: ORGANIC_AVATAR_EYES,
          eyeInk,
          tilt: organicAvatarEyeTilt(seed),
        };
  // A size equal to the limit still counts as still. This branch mounts none of the hooks of the
  // moving figure.
  return motion === 'static' || size <= AVATAR_STILL_MAX_SIZE ? (
    <FigureDrawing figure={figure} size={size} frame={AVATAR_AT_REST} />
  ) : (
    <LivelyFigure {...avatar} figure={figure} motion={motion} />
  );
}

type LivelyFigureProps = PlainAvatarProps & { figure: Figure; motion: AvatarMotionMode };

function LivelyFigure(avatar: LivelyFigureProps) {
  // The hooks of `LivingFigure` can't be called conditionally, so this separate component decides
  // whether they are mounted at all.
  return useMayMove() ? (
    <LivingFigure {...avatar} />
  ) : (
    <FigureDrawing figure={avatar.figure} size={avatar.size} frame={AVATAR_AT_REST} />
  );
}

function LivingFigure({ figure, size, status, composing, motion, pokeable }: LivelyFigureProps) {
  const state = avatarLifeState(status, composing);
  const clock = avatarClock({
    mode: motion,
    onScreen: useOnScreen(),
    hasEyes: true,
    size,
    state,
    settling: useSettling(state),
    reducedMotion: useReducedMotion(),
  });
  const life = useLife(state, clock, size, motion);
  const playReaction = usePoke(life, clock === 'running');
  const { seconds, awake, morph, schedule, poke, pokeProgress } = life;
  // Body and eyes follow this one value, which keeps them in step and computes the frame once for
  // both.
  const frame = useDerivedValue(() =>
    liveFrame(
      schedule.value,
      seconds.value,
      awake.value,
      morph.value,
      poke.value,
      pokeProgress.value,
    ),
  );
  // The body fades out as `grow` rises: 0.25 leaves an opacity of 0.75. Translations are fractions
  // of the size, so 0.1 moves an avatar of 60 by 6. They come before the rotation in the list, so
  // they follow the unrotated axes.
  const body = useAnimatedStyle(() => {
    const { grow, translateX, translateY, rotate, scaleX, scaleY } = frame.value;
    return {
      opacity: 1 - grow,
      transform: [
        { translateX: translateX * size },
        { translateY: translateY * size },
        { rotate: `${rotate}deg` },
        { scaleX },
        { scaleY },
      ],
    };
  });
  // The dots are siblings of the animated view, so the fading and moving of the body doesn't
  // affect them.
  const drawing = (
    <>
      <Animated.View style={body}>
        <FigureDrawing figure={figure} size={size} frame={frame} />
      </Animated.View>
      {clock !== 'still' && <ThinkingDots life={life} size={size} color={figure.fill} />}
    </>
  );
  return pokeable ? (
    <Pressable accessible={false} focusable={false} onPress={playReaction}>
      {drawing}
    </Pressable>
  ) : (
    drawing
  );
}

function FigureDrawing({
  figure: { viewBox, path, fill, eyes, eyeInk, tilt },
  size,
  frame,
}: {
  figure: Figure;
  size: number;
  /**
   * Either the constant resting frame or the derived value of a moving figure.
   */
  frame: Live<LiveFrame>;
}) {
  // Converts motion units to view box units. The third number of the view box is its width, so "0
  // 0 200 200" gives 200 divided by the units.
  const scale = Number(viewBox.split(' ')[2]) / AVATAR_MOTION_UNITS;
  // The rotation names no center, so the eyes turn around the origin of the view box. Each eye is
  // keyed by its `cx`, so the two have to differ.
  return (
    <Svg width={size} height={size} viewBox={viewBox}>
      <Path d={path} fill={fill} />
      <G transform={tilt ? `rotate(${tilt})` : undefined}>
        {[eyes.leftCx, eyes.rightCx].map((cx) => (
          <Eye key={cx} eyes={eyes} cx={cx} scale={scale} frame={frame} fill={eyeInk} />
        ))}
      </G>
    </Svg>
  );
}

function Eye({
  eyes,
  cx,
  scale,
  frame,
  fill,
}: {
  eyes: EyeGeometry;
  cx: number;
  scale: number;
  frame: Live<LiveFrame>;
  fill: string;
}) {
  // Marked as a worklet so that Reanimated can evaluate it on the UI thread for each new frame.
  const at = (live: LiveFrame) => {
    'worklet';
    return eyeState(eyes, cx, scale, live);
  };
  return <MovingBar follows={frame} at={at} width={eyes.width} rx={eyes.width / 2} fill={fill} />;
}

/** Typing dots that replace the shape. */
const ThinkingDots = ({ life, ...dot }: { life: AvatarLife; size: number; color: string }) => (
  <View style={styles.dots}>
    {[0, 1, 2].map((slot) => (
      <Dot key={slot} slot={slot} seconds={life.seconds} morph={life.morph} {...dot} />
    ))}
  </View>
);

function Dot({
  slot,
  seconds,
  morph,
  size,
  color,
}: {
  slot: number;
  seconds: SharedValue<number>;
  morph: SharedValue<number>;
  size: number;
  color: string;
}) {
  // Pixels per motion unit, unlike the scale of the eyes, which is in view box units.
  const unit = size / AVATAR_MOTION_UNITS;
  const radius = AVATAR_TYPING_DOTS.radius * unit;
  // All three dots start in the center, and only the transform spreads them. With a size of 60 and
  // a radius of 3, `left` is 27 and `width` is 6.
  const place = {
    left: size / 2 - radius,
    top: size / 2 - radius,
    width: 2 * radius,
    height: 2 * radius,
    borderRadius: radius,
    backgroundColor: color,
  };
  // The scale is relative to the radius laid out above. It comes last, so it doesn't stretch the
  // two offsets.
  const motion = useAnimatedStyle(() => {
    const dot = avatarThinkingDot(slot, seconds.value, morph.value);
    return {
      opacity: dot.opacity,
      transform: [
        { translateX: dot.x * unit },
        { translateY: dot.y * unit },
        { scale: (dot.radius * unit) / radius },
      ],
    };
  });
  return <Animated.View style={[styles.dot, place, motion]} />;
}

const styles = StyleSheet.create({
  dots: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  dot: { position: 'absolute' },
});
