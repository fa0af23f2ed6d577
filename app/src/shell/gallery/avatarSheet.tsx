/*
 * Renders rows of avatars in many states at once, so that a change to the avatar components can be
 * judged by eye. One piece of state, the picked activity, drives only the first row. The rows
 * below set their own activity, status or size and do not react to the picker. Figures, colours
 * and activities come from the shared client lists, so the rows grow and shrink with them, and
 * several rows pair two lists by index and rely on their lengths matching. Named puts a caption
 * under a sample, and Line wraps the samples.
 */
import {
  BOT_COLOR_LIST,
  LOGO_AVATAR_ACTIVITIES,
  type LogoAvatarActivity,
  organicAvatarSampleIdentity,
  SHIPPED_BOT_AVATAR_SHAPE_KEYS,
  WEMBLET_AVATAR_COLORS,
  WEMBLET_AVATAR_NAMES,
} from '@wemblix/client/avatars';
import { type ReactNode, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useMobileTokens } from '../../appearance/theme';
import { BotAvatar } from '../../avatars/botAvatar';
import { GroupAvatar } from '../../avatars/groupAvatar';
import { GroupSeats } from '../../avatars/groupSeats';
import { LogoAvatar } from '../../avatars/logoAvatar';
import { MenuPicker } from '../../ui/menuPicker';
import { Line } from './line';

/**
 * The activity name serves as both key and label, which is why the key that MenuPicker hands back
 * can be cast to LogoAvatarActivity.
 */
const activities = LOGO_AVATAR_ACTIVITIES.map((key) => ({ key, label: key }));

/**
 * An image held in the code as a data URI. It is passed where a colour is expected, since the
 * color of a bot may also be a picture.
 */
const PHOTO =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAIAAAD91JpzAAAAFElEQVR4nGP4z8DAwMDAwMDA8B8ADgAC/0MJMJsAAAAASUVORK5CYII=';

/**
 * Index 1 gets the picture in place of a colour, and the sets alternate: 0, 2 and 4 are organic,
 * 1, 3 and 5 are wemblet. The group samples at the end take the first 0 to 6 members of this list,
 * so it has to hold six for the largest group.
 */
const team = WEMBLET_AVATAR_NAMES.slice(0, 6).map((name, at) => ({
  botId: name,
  name,
  color: at === 1 ? PHOTO : WEMBLET_AVATAR_COLORS[at]!,
  avatarSet: at % 2 ? ('wemblet' as const) : ('organic' as const),
}));

/**
 * Takes the children as they are, so a sample may consist of two elements, as the group samples
 * do. Both are then stacked above the caption.
 */
function Named({ name, children }: { name: string; children: ReactNode }) {
  const { mutedForeground } = useMobileTokens();
  return (
    <View style={styles.named}>
      {children}
      <Text style={{ fontSize: 11, color: mutedForeground }}>{name}</Text>
    </View>
  );
}

export function AvatarSheet() {
  const [activity, setActivity] = useState<LogoAvatarActivity>('idle');
  // Builds the combined form "colour::shape_n", for example "#FF5EB1::shape_0" for a pink first
  // figure. Entries 0 and 9 are used again below with a non-null assertion, so the list of names
  // needs at least ten entries.
  const figures = WEMBLET_AVATAR_NAMES.map((name, at) => ({
    name,
    color: `${WEMBLET_AVATAR_COLORS[at]}::shape_${at}`,
  }));
  return (
    <>
      <MenuPicker
        label="All figures"
        choices={activities}
        value={activity}
        onChange={(key) => setActivity(key as LogoAvatarActivity)}
      />
      <Line>
        {figures.map(({ name, color }) => (
          <Named key={name} name={name}>
            <BotAvatar
              color={color}
              avatarSet="wemblet"
              identity={name}
              size={96}
              activity={activity}
              pokeable
            />
          </Named>
        ))}
      </Line>
      {[figures[0]!, figures[9]!, { name: 'Plain', color: '#FF781C' }].map(({ name, color }) => (
        <Line key={name}>
          {LOGO_AVATAR_ACTIVITIES.map((task) => (
            <Named key={task} name={task}>
              <BotAvatar
                color={color}
                avatarSet={name === 'Plain' ? 'classic' : 'wemblet'}
                identity={name}
                size={62}
                activity={task}
                motion="live"
              />
            </Named>
          ))}
        </Line>
      ))}
      <Line>
        {BOT_COLOR_LIST.map(({ id, hex }) => (
          <Named key={id} name={id}>
            <BotAvatar color={hex} avatarSet="classic" identity={id} />
          </Named>
        ))}
        <Named name="welcome">
          <LogoAvatar
            color="#FF5EB1"
            avatarSet="wemblet"
            shapeIndex={0}
            identity="Pemsa"
            size={82}
            activity="idle"
            welcome
          />
        </Named>
      </Line>
      <Line>
        {SHIPPED_BOT_AVATAR_SHAPE_KEYS.map((name, at) => (
          <Named key={name} name={name}>
            <BotAvatar
              color={`${BOT_COLOR_LIST[at + 1]!.hex}::shape_${at}`}
              status="running"
              motion="live"
              pokeable
            />
          </Named>
        ))}
      </Line>
      <Line>
        {BOT_COLOR_LIST.slice(0, 10).map(({ hex }, at) => (
          <Named key={hex} name={`organic ${at}`}>
            <BotAvatar color={hex} identity={organicAvatarSampleIdentity(at)} />
          </Named>
        ))}
      </Line>
      {(['#2A92FE', '#FF5EB1::shape_0', PHOTO] as const).map((color, at) => {
        // Only the middle colour carries a shape suffix, so only index 1 uses the wemblet set. The
        // plain colour and the picture are shown as organic.
        const bot = { color, avatarSet: at === 1 ? 'wemblet' : 'organic', identity: 'Mira' };
        return (
          <Line key={color}>
            <Named name="writes">
              <BotAvatar {...bot} status="running" composing motion="running" />
            </Named>
            <Named name="works">
              <BotAvatar {...bot} status="running" muted motion="live" />
            </Named>
            <Named name="sleeps">
              <BotAvatar {...bot} paused muted />
            </Named>
            {[14, 20, 24, 28, 40, 96].map((size) => (
              <Named key={size} name={String(size)}>
                <BotAvatar {...bot} size={size} status="running" />
              </Named>
            ))}
          </Line>
        );
      })}
      <Line>
        {[0, 1, 2, 3, 4, 6].map((count) => (
          <Named key={count} name={`group of ${count}`}>
            <GroupAvatar members={team.slice(0, count)} size={62} />
            <GroupSeats members={team.slice(0, count)} />
          </Named>
        ))}
      </Line>
    </>
  );
}

const styles = StyleSheet.create({ named: { alignItems: 'center', gap: 6 } });
