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
import { useLogoAvatarClock } from './mascotClock';
import { ClassicFigure, HeritageFigure, type MascotLife } from './mascotFigures';
import { PlainFigure } from './plainFigure';
import { PlainTaskProps } from './plainTaskProps';
import { useReducedMotion } from './reducedMotion';
import { Ellipse, G, Svg } from './svg';

/** Smaller mascots stand still and hold nothing. */
const LIVELY_SIZE = 24;
/** What a mascot does whose bot does not work. */
const RESTFUL: readonly LogoAvatarActivity[] = ['idle', 'waiting', 'error'];
/** Up to this size, the plain mascot's props lose their finer lines. */
const COMPACT_SIZE = 38;
/**
 * How long a mascot may keep a pose before anyone sees it jump: in this time it moves by about a
 * point. Drawing it no more often spares the device most of the work.
 */
const stepOf = (size: number) => Math.min(50, 3000 / size);
/** Who greets waves too fast for that. */
const FRAME_MS = 16;

interface LogoAvatarProps {
  /** A hex colour. */
  color?: string;
  /** "wemblet" and "mesoamerica" bring their figures; any other set shows the plain mascot. */
  avatarSet?: string;
  shapeIndex?: number;
  /** The bot's id: what the bot was not given follows from it. */
  identity?: string;
  size: number;
  activity: LogoAvatarActivity;
  motion?: AvatarMotionMode;
  pokeable?: boolean;
  /** Greets the user. */
  welcome?: boolean;
}

type Drawn = Pick<LogoAvatarProps, 'size' | 'welcome'> & { design: MascotDesign };

/** The mascot that stands for a bot and shows what it is doing. */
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

type ActiveMascotProps = Drawn &
  Pick<LogoAvatarProps, 'activity' | 'pokeable'> & {
    /** It is drawn only while work goes on, and never rests. */
    signalsWork: boolean;
  };

function LivelyMascot(mascot: ActiveMascotProps) {
  const wantsStillness = useReducedMotion();
  return wantsStillness ? <StillMascot {...mascot} /> : <MovingMascot {...mascot} />;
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
    stepMs: welcome ? FRAME_MS : stepOf(size),
    mayRest: rests ? (ms) => isPoseToRestIn(activity, traits, personality, ms) : undefined,
  });
  const frame = useDerivedValue(() =>
    livelyFrame(activity, traits, personality, milliseconds.value),
  );
  // One that needs its user holds still, but for the badge it shows.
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

function Mascot({ design, life, size, welcome }: Drawn & { life: MascotLife }) {
  const id = useId().replace(/[^\w-]/g, '');
  const { paint, personality, classic, heritage, eyeInk } = design;
  const holds = size >= LIVELY_SIZE && (welcome === true || hasPawsOfItsOwn(life.activity));
  const stroke = Math.max(2.4, 100 / Math.max(1, size));
  // The edges of the plain mascot's drawing are its own; a figure stands free and swings its limbs.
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

/** A mascot that answers taps. */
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
  const answer = usePoke({ poke, pokeProgress }, enabled);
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
    <Pressable accessible={false} focusable={false} onPress={answer}>
      <Animated.View style={style}>{children}</Animated.View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  /** Cuts the mascot to a square with round corners, as its drawing could do only at each frame. */
  plate: { overflow: 'hidden' },
});
