/*
 * Draws the avatar of a bot, with badges for work and for muted notifications. `BotAvatar` settles
 * color and motion, then picks the sleeping or the awake version; the sleeping one wraps the awake
 * one with all signs of activity switched off. The awake version chooses between an animated and a
 * plain face, and overrides what the caller knows about the run while the server can't be reached.
 * The faces place the dot for work themselves, because it depends on whether the bot is writing.
 */
import {
  type AvatarMotionMode,
  avatarWorkingDot,
  botAvatarActivity,
  type LogoAvatarActivity,
  mobileLogoAvatarActivity,
  usesLogoAvatar,
} from '@wemblix/client/avatars';
import { isRunWorking } from '@wemblix/client/runs';
import { parseBotAvatarValue, resolveBotAvatarSet } from '@wemblix/schema/bots';
import { BOT_COLORS } from '@wemblix/schema/shared';
import { memo, useContext, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';

import { FirstPictureContext } from '../appearance/firstPicture';
import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { useServerReachable } from '../server/reachability';
import { NativeSymbol } from '../ui/symbol';
import { LogoAvatar } from './logoAvatar';
import { LegacyBotAvatar } from './plainAvatar';
import { SLEEPING_ZS_MIN_SIZE, SleepingZs } from './sleepingZs';

const DEFAULT_SIZE = 54;
/** Used if the bot has no color. */
const FALLBACK_COLOR = BOT_COLORS[3];
/** From this size on, mascots with a figure are animated by default. */
const LIVELY_SIZE = 24;

interface BotAvatarProps {
  /** The avatar value. */
  color: string | undefined;
  avatarSet?: string | null;
  /** The ID of the bot. Its activity and its appearance depend on it. */
  identity?: string;
  size?: number;
  /** Status of the bot's run, if known. */
  status?: string | null;
  /** Overrides the activity from the bot's live events. */
  activity?: LogoAvatarActivity;
  /** True while the bot is streaming its reply. */
  composing?: boolean;
  /** Shows that notifications are muted. */
  muted?: boolean;
  /** How much the avatar is animated. "running" is for avatars that indicate work by themselves. */
  motion?: AvatarMotionMode;
  /** Plays a reaction when tapped. */
  pokeable?: boolean;
  /** Shows the bot asleep. */
  paused?: boolean;
}

export const BotAvatar = memo(function BotAvatar({ paused, color, ...avatar }: BotAvatarProps) {
  // While this context is set, avatars are static, whatever motion the caller asked for.
  const isStill = useContext(FirstPictureContext);
  // The two versions are different component types, so React mounts the avatar anew when a bot is
  // paused or resumed.
  const Avatar = paused ? SleepingBotAvatar : AwakeBotAvatar;
  return (
    <Avatar
      {...avatar}
      color={color || FALLBACK_COLOR}
      motion={isStill ? 'static' : avatar.motion}
    />
  );
});

type AwakeProps = Omit<BotAvatarProps, 'paused' | 'color'> & { color: string };

/**
 * Spread after the caller's props, so it wins over them. Without a status there is no dot, and the
 * given "idle" takes precedence over the live events.
 */
const UNKNOWN = { status: undefined, activity: 'idle', composing: false } as const;

/**
 * The props after the spread override the caller's, so a bot that is paused during a run doesn't
 * look busy. `muted` still passes through, and its badge is dimmed along with the face. The Zs are
 * outside the dimmed view and keep their full opacity.
 */
function SleepingBotAvatar({ size = DEFAULT_SIZE, ...avatar }: AwakeProps) {
  const isFirstPicture = useContext(FirstPictureContext);
  return (
    <View style={{ width: size, height: size }}>
      <View style={styles.asleep}>
        <AwakeBotAvatar
          {...avatar}
          size={size}
          status={undefined}
          activity="idle"
          composing={false}
          motion="static"
          pokeable={false}
        />
      </View>
      {size >= SLEEPING_ZS_MIN_SIZE && !isFirstPicture && <SleepingZs size={size} />}
    </View>
  );
}

function AwakeBotAvatar({ size = DEFAULT_SIZE, muted = false, ...avatar }: AwakeProps) {
  const Face = usesLogoAvatar(avatar) ? AnimatedBotAvatar : PlainBotAvatar;
  // The activity is unknown while disconnected.
  const doing = useServerReachable() ? undefined : UNKNOWN;
  return (
    <View style={{ width: size, height: size }}>
      <Face {...avatar} {...doing} size={size} muted={muted} />
      {muted && <MutedBadge size={size} />}
    </View>
  );
}

type FaceProps = AwakeProps & { size: number; muted: boolean };

/** Mascot that shows the activity from the bot's live events. */
function AnimatedBotAvatar({
  color,
  avatarSet,
  identity,
  size,
  status,
  activity: givenActivity,
  composing,
  muted,
  motion,
  pokeable,
}: FaceProps) {
  // Activities are compared by value, so an event that leaves the activity as it was causes no
  // render.
  const known = useSyncExternalStore(mobileLogoAvatarActivity.subscribe, () =>
    mobileLogoAvatarActivity.getActivity(identity ?? '', status),
  );
  // Writing only replaces the two unspecific activities. During a tool call the more specific one
  // stays, and so does the dot. An activity given by the caller outranks both.
  const isWriting = composing && (known === 'working' || known === 'idle');
  const activity = givenActivity ?? (isWriting ? 'writing' : known);
  // A figure of size 24 is "live" by default, one of size 23 is "static". The other sets stay
  // static at any size unless the caller passes a motion.
  const hasFigure = avatarSet === 'wemblet' || avatarSet === 'mesoamerica';
  const avatar = parseBotAvatarValue(color, resolveBotAvatarSet(avatarSet));
  // The value of a shape holds its color and its index, which are passed on separately. Other
  // values are handed over unchanged.
  const isShape = avatar.kind === 'shape';
  return (
    <>
      <LogoAvatar
        color={isShape ? avatar.color : color}
        avatarSet={avatarSet ?? undefined}
        shapeIndex={isShape ? avatar.shapeIndex : undefined}
        identity={identity}
        size={size}
        activity={botAvatarActivity({ color, avatarSet }, activity)}
        motion={motion ?? (hasFigure && size >= LIVELY_SIZE ? 'live' : 'static')}
        pokeable={pokeable}
      />
      {isWorking(status) && activity !== 'writing' && motion !== 'running' && (
        <WorkingDot size={size} muted={muted} />
      )}
    </>
  );
}

/**
 * This face doesn't follow live events, so `composing` alone hides the dot, even during a tool
 * call.
 */
function PlainBotAvatar({ size, muted, ...avatar }: FaceProps) {
  const { status, composing, motion } = avatar;
  return (
    <>
      <LegacyBotAvatar {...avatar} size={size} />
      {isWorking(status) && !composing && motion !== 'running' && (
        <WorkingDot size={size} muted={muted} />
      )}
    </>
  );
}

const isWorking = (status?: string | null) => !!status && isRunWorking(status);

// The badges aren't `accessible`: TalkBack would stop at each of them within a row.

function WorkingDot({ size, muted }: { size: number; muted: boolean }) {
  const { t } = useI18n();
  const { workingDot, background } = useMobileTokens();
  const { diameter, inset, ring } = avatarWorkingDot(size);
  // The ring is padding around the dot. Moving the view outwards by its width leaves the dot
  // itself exactly `inset` away from the edge.
  const edge = inset - ring;
  // The badge for muted notifications is on the right.
  const place = muted ? { bottom: edge, left: edge } : { bottom: edge, right: edge };
  // The radius grows with the padding so that the rim stays a circle: a diameter of 10 with a ring
  // of 2 makes a view of 14 with a radius of 7.
  const rim = { padding: ring, borderRadius: diameter / 2 + ring, backgroundColor: background };
  return (
    <View role="img" aria-label={t('Working')} style={[styles.dot, place, rim]}>
      <View
        style={{
          width: diameter,
          height: diameter,
          borderRadius: diameter / 2,
          backgroundColor: workingDot,
        }}
      />
    </View>
  );
}

function MutedBadge({ size }: { size: number }) {
  const { t } = useI18n();
  const { secondary, background, foreground } = useMobileTokens();
  // Size 54 gives 18, while small avatars stop at 14 to keep the symbol legible. The border of 2
  // on each side is part of this, which leaves 14 of the 18 for the disc.
  const side = Math.max(14, Math.round(0.34 * size));
  const round = { borderRadius: side / 2, backgroundColor: background };
  return (
    <View
      role="img"
      aria-label={t('Notifications silenced')}
      style={[styles.muted, round, { width: side, height: side, borderColor: background }]}
    >
      <View style={[styles.disc, { borderRadius: side / 2, backgroundColor: secondary }]}>
        <NativeSymbol
          android="notifications-off"
          size={Math.max(8, Math.round(0.17 * size))}
          color={foreground}
        />
      </View>
    </View>
  );
}

/**
 * The offset of the muted badge equals its border width, so its disc lines up with the corner of
 * the avatar and only the border sticks out.
 */
const styles = StyleSheet.create({
  asleep: { opacity: 0.55, filter: 'grayscale(1)' },
  dot: { position: 'absolute' },
  muted: { position: 'absolute', right: -2, bottom: -2, borderWidth: 2 },
  disc: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
