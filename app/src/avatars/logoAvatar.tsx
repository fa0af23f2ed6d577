import {
  type AvatarMotionMode,
  type AvatarPoke,
  avatarPokeFrame,
  isPoseToRestIn,
  type LogoAvatarActivity,
  type LogoAvatarFrame,
  livelyFrame,
  logoAvatarFrame,
  mascotDesign,
} from '@wemblix/client/avatars';
import { type ReactNode, useEffect, useId } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useAnimatedStyle, useDerivedValue, useSharedValue } from 'react-native-reanimated';

import { useMobileTokens } from '../appearance/theme';
import { Animated } from '../ui/libraries';
import type { Live } from './animatedSvg';
import { avatarStepMs, useLogoAvatarClock } from './animationClock';
import { usePoke } from './avatarLife';
import { useMayMove } from './avatarStart';
import { useOnScreen } from './avatarVisibility';
import { LIVELY_SIZE, MascotDrawing, type MascotDrawingProps, overhangOf } from './mascotDrawing';
import type { MascotLife } from './mascotFigures';
import { useReducedMotion } from './reducedMotion';
import { StillDrawing } from './stillDrawing';

/** Activities during which the animation may pause. */
const RESTFUL: readonly LogoAvatarActivity[] = ['idle', 'waiting', 'error'];
/** Interval between frames for the faster welcome animation. */
const FRAME_MS = 16;

interface LogoAvatarProps {
  /** Hex color. */
  color?: string;
  /** "wemblet" and "mesoamerica" have their own figures. Any other set shows the plain mascot. */
  avatarSet?: string;
  shapeIndex?: number;
  /** The ID of the bot, from which missing properties are derived. */
  identity?: string;
  size: number;
  activity: LogoAvatarActivity;
  motion?: AvatarMotionMode;
  pokeable?: boolean;
  /** Plays the welcome animation. */
  welcome?: boolean;
}

/** Mascot that shows the activity of a bot. */
export function LogoAvatar({
  color,
  avatarSet,
  shapeIndex,
  identity,
  motion,
  ...mascot
}: LogoAvatarProps) {
  const { size, activity } = mascot;
  const id = useId().replace(/[^\w-]/g, '');
  const page = useMobileTokens();
  const design = mascotDesign({ color, avatarSet, shapeIndex, identity }, page);
  const canMove =
    size >= LIVELY_SIZE && motion !== 'static' && !(motion === 'lazy' && activity === 'idle');
  const Active = canMove ? LivelyMascot : StillMascot;
  return (
    <Active id={id} design={design} page={page} signalsWork={motion === 'running'} {...mascot} />
  );
}

type ActiveMascotProps = Omit<MascotDrawingProps, 'life'> &
  Pick<LogoAvatarProps, 'activity' | 'pokeable'> & {
    /** True if the mascot is only shown during work. Its animation then never pauses. */
    signalsWork: boolean;
  };

function LivelyMascot(mascot: ActiveMascotProps) {
  const prefersReducedMotion = useReducedMotion();
  const mayMove = useMayMove();
  if (prefersReducedMotion) return <StillMascot {...mascot} />;
  return mayMove ? <MovingMascot {...mascot} /> : <StillMascot {...mascot} isStarting />;
}

function StillMascot({
  id,
  activity,
  design,
  page,
  size,
  welcome,
  isStarting,
}: ActiveMascotProps & {
  /** Shows the first frame of a `MovingMascot`, which will replace this one. */
  isStarting?: boolean;
}) {
  const { traits, personality } = design;
  const life = isStarting
    ? movingLife({ activity, design, welcome }, 0, livelyFrame(activity, traits, personality, 0))
    : {
        activity,
        frame: logoAvatarFrame(activity, traits, 0, true),
        milliseconds: 0,
        articulate: false,
      };
  return (
    <Plate design={design} size={size}>
      <StillDrawing id={id} design={design} page={page} size={size} welcome={welcome} life={life} />
    </Plate>
  );
}

function MovingMascot(mascot: ActiveMascotProps) {
  const { id, design, page, size, activity, welcome, pokeable, signalsWork } = mascot;
  const { traits, personality } = design;
  const isOnScreen = useOnScreen();
  const rests = !welcome && !signalsWork && RESTFUL.includes(activity);
  const milliseconds = useLogoAvatarClock(isOnScreen, {
    stepMs: welcome ? FRAME_MS : avatarStepMs(size),
    mayRest: rests ? (ms) => isPoseToRestIn(activity, traits, personality, ms) : undefined,
  });
  const frame = useDerivedValue(() =>
    livelyFrame(activity, traits, personality, milliseconds.value),
  );
  const drawing = (
    <Plate design={design} size={size}>
      <MovingDrawing
        id={id}
        activity={activity}
        design={design}
        page={page}
        size={size}
        welcome={welcome}
        milliseconds={milliseconds}
        frame={frame}
      />
    </Plate>
  );
  return pokeable ? (
    <PokeableLogoAvatar enabled={isOnScreen} size={size}>
      {drawing}
    </PokeableLogoAvatar>
  ) : (
    drawing
  );
}

type MovingDrawingProps = Omit<ActiveMascotProps, 'pokeable' | 'signalsWork'> & {
  milliseconds: Live<number>;
  frame: Live<LogoAvatarFrame>;
};

/**
 * The React Compiler only caches objects with shared values if these are props. Within the
 * component that creates them, the drawing would rerender whenever the mascot pauses.
 */
function MovingDrawing({
  id,
  activity,
  design,
  page,
  size,
  welcome,
  milliseconds,
  frame,
}: MovingDrawingProps) {
  const life = movingLife({ activity, design, welcome }, milliseconds, frame);
  return (
    <MascotDrawing id={id} design={design} page={page} size={size} welcome={welcome} life={life} />
  );
}

function movingLife(
  { activity, design, welcome }: Pick<ActiveMascotProps, 'activity' | 'design' | 'welcome'>,
  milliseconds: Live<number>,
  frame: Live<LogoAvatarFrame>,
): MascotLife {
  // While a mascot needs the user, only its badge is animated.
  const isCalm = !welcome && (activity === 'waiting' || activity === 'error');
  if (!isCalm) return { activity, frame, milliseconds, articulate: true };
  const calm = logoAvatarFrame(activity, design.traits, 0, true);
  return { activity, frame: calm, milliseconds, articulate: false };
}

/** Clips the mascot with a view, because a clip path would be applied in each frame. */
function Plate({
  design,
  size,
  children,
}: Pick<MascotDrawingProps, 'design' | 'size'> & { children: ReactNode }) {
  const overhang = overhangOf(design);
  const side = size * (1 + overhang / 50);
  const plate = {
    width: side,
    height: side,
    margin: (-overhang / 100) * size,
    borderRadius: ((23 + overhang) / 100) * size,
  };
  return <View style={[styles.plate, plate]}>{children}</View>;
}

/** Plays a reaction when the mascot is tapped. */
function PokeableLogoAvatar({
  enabled,
  size,
  children,
}: {
  enabled: boolean;
  size: number;
  children: ReactNode;
}) {
  const poke = useSharedValue<AvatarPoke | null>(null);
  const pokeProgress = useSharedValue(1);
  const playReaction = usePoke({ poke, pokeProgress }, enabled);
  useEffect(() => {
    if (enabled) return;
    poke.set(null);
    pokeProgress.set(1);
  }, [enabled, poke, pokeProgress]);
  const style = useAnimatedStyle(() => {
    if (!poke.value) return { transform: [] };
    const { rotate, translateY, scaleY } = avatarPokeFrame(poke.value, pokeProgress.value);
    return {
      transform: [{ translateY: translateY * size }, { rotate: `${rotate}deg` }, { scaleY }],
    };
  });
  return (
    <Pressable accessible={false} focusable={false} onPress={playReaction}>
      <Animated.View style={style}>{children}</Animated.View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  plate: { overflow: 'hidden' },
});
