import {
  type AvatarMotionMode,
  type AvatarPoke,
  avatarPokeFrame,
  breathingBody,
  eyesPose,
  isPoseToRestIn,
  LOGO_AVATAR_BODY_Y,
  LOGO_AVATAR_VIEWBOX,
  type LogoAvatarActivity,
  type LogoAvatarFrame,
  livelyBody,
  livelyFrame,
  logoAvatarFrame,
  MASCOT_OVERHANG,
  MASCOT_VIEWBOX,
  type MascotDesign,
  mascotDesign,
  welcomingBody,
} from '@wemblix/client/avatars';
import { type ReactNode, useEffect, useId } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useAnimatedStyle, useDerivedValue, useSharedValue } from 'react-native-reanimated';

import { useMobileTokens } from '../appearance/theme';
import { Animated } from '../ui/libraries';
import { MovingGroup } from './animatedSvg';
import { usePoke } from './avatarClocks';
import { useAvatarOnScreen } from './avatarVisibility';
import { hasPawsOfItsOwn, WembletTaskProps } from './logoAvatarProps';
import { avatarStepMs, useLogoAvatarClock } from './mascotClock';
import { ClassicFigure, HeritageFigure, type MascotLife } from './mascotFigures';
import { PlainFigure } from './plainFigure';
import { PlainTaskProps } from './plainTaskProps';
import { useReducedMotion } from './reducedMotion';
import { Ellipse, G, Svg } from './svg';

/** Smaller mascots are static and hold nothing. */
const LIVELY_SIZE = 24;
/** Activities during which the animation may pause. */
const RESTFUL: readonly LogoAvatarActivity[] = ['idle', 'waiting', 'error'];
/** Up to this size, the props of the plain mascot have fewer details. */
const COMPACT_SIZE = 38;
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

type DrawingProps = Pick<LogoAvatarProps, 'size' | 'welcome'> & { design: MascotDesign };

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
  const tokens = useMobileTokens();
  const design = mascotDesign({ color, avatarSet, shapeIndex, identity }, tokens);
  const canMove =
    size >= LIVELY_SIZE && motion !== 'static' && !(motion === 'lazy' && activity === 'idle');
  const Active = canMove ? LivelyMascot : StillMascot;
  return <Active design={design} signalsWork={motion === 'running'} {...mascot} />;
}

type ActiveMascotProps = DrawingProps &
  Pick<LogoAvatarProps, 'activity' | 'pokeable'> & {
    /** True if the mascot is only shown during work. Its animation then never pauses. */
    signalsWork: boolean;
  };

function LivelyMascot(mascot: ActiveMascotProps) {
  const prefersReducedMotion = useReducedMotion();
  return prefersReducedMotion ? <StillMascot {...mascot} /> : <MovingMascot {...mascot} />;
}

function StillMascot({ activity, ...mascot }: ActiveMascotProps) {
  const frame = logoAvatarFrame(activity, mascot.design.traits, 0, true);
  const life = { activity, frame, milliseconds: 0, articulate: false };
  return <Mascot {...mascot} life={life} />;
}

function MovingMascot(mascot: ActiveMascotProps) {
  const { design, size, activity, welcome, pokeable, signalsWork } = mascot;
  const { traits, personality } = design;
  const isOnScreen = useAvatarOnScreen();
  const rests = !welcome && !signalsWork && RESTFUL.includes(activity);
  const milliseconds = useLogoAvatarClock(isOnScreen, {
    stepMs: welcome ? FRAME_MS : avatarStepMs(size),
    mayRest: rests ? (ms) => isPoseToRestIn(activity, traits, personality, ms) : undefined,
  });
  const frame = useDerivedValue(() =>
    livelyFrame(activity, traits, personality, milliseconds.value),
  );
  // While a mascot needs the user, only its badge is animated.
  const isCalm = !welcome && (activity === 'waiting' || activity === 'error');
  const life = isCalm
    ? {
        activity,
        frame: logoAvatarFrame(activity, traits, 0, true),
        milliseconds,
        articulate: false,
      }
    : { activity, frame, milliseconds, articulate: true };
  const drawing = <Mascot design={design} size={size} welcome={welcome} life={life} />;
  return pokeable ? (
    <PokeableLogoAvatar enabled={isOnScreen} size={size}>
      {drawing}
    </PokeableLogoAvatar>
  ) : (
    drawing
  );
}

function Mascot({ design, life, size, welcome }: DrawingProps & { life: MascotLife }) {
  const id = useId().replace(/[^\w-]/g, '');
  const { paint, personality, classic, heritage, eyeInk } = design;
  const holds = size >= LIVELY_SIZE && (welcome === true || hasPawsOfItsOwn(life.activity));
  const stroke = Math.max(2.4, 100 / Math.max(1, size));
  // Figures need space around them for their moving limbs.
  const overhang = personality ? MASCOT_OVERHANG : 0;
  const side = size * (1 + overhang / 50);
  const plate = {
    width: side,
    height: side,
    margin: (-overhang / 100) * size,
    borderRadius: ((23 + overhang) / 100) * size,
  };
  return (
    <View style={[styles.plate, plate]}>
      <Svg width={side} height={side} viewBox={personality ? MASCOT_VIEWBOX : LOGO_AVATAR_VIEWBOX}>
        <Body life={life} personality={personality} welcome={welcome}>
          <G transform={[1, 0, 0, 1, 0, LOGO_AVATAR_BODY_Y]}>
            {classic && (
              <ClassicFigure
                id={id}
                art={classic}
                paint={paint}
                ink={eyeInk}
                limbMotions={personality.limbMotions}
                holds={holds}
                life={life}
              />
            )}
            {heritage && (
              <HeritageFigure
                {...heritage}
                limbMotions={personality.limbMotions}
                holds={holds}
                life={life}
              />
            )}
            {!personality && <PlainFigure id={id} paint={paint} />}
          </G>
          <Eyes design={design} life={life} />
          {size >= LIVELY_SIZE &&
            (personality ? (
              <WembletTaskProps
                id={id}
                life={life}
                baseColor={paint.base}
                stroke={stroke}
                personality={personality}
                welcome={welcome}
              />
            ) : (
              <PlainTaskProps id={id} life={life} stroke={stroke} compact={size <= COMPACT_SIZE} />
            ))}
        </Body>
      </Svg>
    </View>
  );
}

function Body({
  life: { articulate, frame, milliseconds },
  personality,
  welcome,
  children,
}: {
  life: MascotLife;
  personality: MascotDesign['personality'];
  welcome?: boolean;
  children: ReactNode;
}) {
  if (articulate && welcome) {
    return (
      <MovingGroup follows={milliseconds} at={welcomingBody}>
        {children}
      </MovingGroup>
    );
  }
  if (articulate && personality) {
    const at = (ms: number) => {
      'worklet';
      return livelyBody(personality, ms);
    };
    return (
      <MovingGroup follows={milliseconds} at={at}>
        {children}
      </MovingGroup>
    );
  }
  return (
    <MovingGroup follows={frame} at={breathingBody}>
      {children}
    </MovingGroup>
  );
}

function Eyes({ design, life }: { design: MascotDesign; life: MascotLife }) {
  const { eyes, gaze, eyeInk } = design;
  const at = (frame: LogoAvatarFrame) => {
    'worklet';
    return eyesPose(eyes, gaze, frame);
  };
  return (
    <MovingGroup follows={life.frame} at={at}>
      {[eyes.leftCx, eyes.rightCx].map((cx) => (
        <Ellipse key={cx} cx={cx} cy={0} rx={eyes.width / 2} ry={eyes.height / 2} fill={eyeInk} />
      ))}
    </MovingGroup>
  );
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
  /** Clips the mascot with a view, because a clip path would be applied in each frame. */
  plate: { overflow: 'hidden' },
});
