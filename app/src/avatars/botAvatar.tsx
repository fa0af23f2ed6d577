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
import { useServerReachable } from '../server/serverReachable';
import { NativeSymbol } from '../ui/symbol';
import { LogoAvatar } from './logoAvatar';
import { LegacyBotAvatar } from './plainAvatar';
import { SLEEPING_ZS_MIN_SIZE, SleepingZs } from './sleepingZs';

const DEFAULT_SIZE = 54;
/** The colour of a bot that has none. */
const FALLBACK_COLOR = BOT_COLORS[3];
/** From this size on, mascots of the sets with figures move unless told otherwise. */
const LIVELY_SIZE = 24;

interface BotAvatarProps {
  /** The avatar value. */
  color: string | undefined;
  avatarSet?: string | null;
  /** The bot's id: by it the avatar knows what the bot is doing, and its looks follow from it. */
  identity?: string;
  size?: number;
  /** The bot's run, as far as the caller knows. */
  status?: string | null;
  /** What a mascot does, where the caller knows better. */
  activity?: LogoAvatarActivity;
  /** The bot streams its reply. */
  composing?: boolean;
  /** Its notifications are silenced. */
  muted?: boolean;
  /** How much it may move. "running" is for places where the avatar itself says that work goes on. */
  motion?: AvatarMotionMode;
  /** Answers taps. */
  pokeable?: boolean;
  /** The bot is paused: it sleeps. */
  paused?: boolean;
}

/** A bot's face, wherever a bot is shown. */
export const BotAvatar = memo(function BotAvatar({ paused, color, ...avatar }: BotAvatarProps) {
  const isStill = useContext(FirstPictureContext);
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

const UNKNOWN = { status: undefined, activity: 'idle', composing: false } as const;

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
  // Nobody can tell what a bot does behind a lost connection.
  const doing = useServerReachable() ? undefined : UNKNOWN;
  return (
    <View style={{ width: size, height: size }}>
      <Face {...avatar} {...doing} size={size} muted={muted} />
      {muted && <MutedBadge size={size} />}
    </View>
  );
}

type FaceProps = AwakeProps & { size: number; muted: boolean };

/** The mascot. What it does follows from the live events of the bot's runs. */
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
  const known = useSyncExternalStore(mobileLogoAvatarActivity.subscribe, () =>
    mobileLogoAvatarActivity.getActivity(identity ?? '', status),
  );
  const isWriting = composing && (known === 'working' || known === 'idle');
  const activity = givenActivity ?? (isWriting ? 'writing' : known);
  const hasFigure = avatarSet === 'wemblet' || avatarSet === 'mesoamerica';
  const avatar = parseBotAvatarValue(color, resolveBotAvatarSet(avatarSet));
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

function WorkingDot({ size, muted }: { size: number; muted: boolean }) {
  const { t } = useI18n();
  const { workingDot, background } = useMobileTokens();
  const { diameter, inset, ring } = avatarWorkingDot(size);
  const edge = inset - ring;
  // At the right sits the badge of a silenced bot.
  const place = muted ? { bottom: edge, left: edge } : { bottom: edge, right: edge };
  const rim = { padding: ring, borderRadius: diameter / 2 + ring, backgroundColor: background };
  return (
    <View accessible role="img" aria-label={t('Working')} style={[styles.dot, place, rim]}>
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
  const side = Math.max(14, Math.round(0.34 * size));
  const round = { borderRadius: side / 2, backgroundColor: background };
  return (
    <View
      accessible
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

const styles = StyleSheet.create({
  asleep: { opacity: 0.55, filter: 'grayscale(1)' },
  dot: { position: 'absolute' },
  muted: { position: 'absolute', right: -2, bottom: -2, borderWidth: 2 },
  disc: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
