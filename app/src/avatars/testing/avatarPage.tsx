// Entry point of a separate page for the benchmark of avatars.
import {
  type AvatarMotionMode,
  BOT_COLOR_LIST,
  LOGO_AVATAR_ACTIVITIES,
  WEMBLET_AVATAR_COLORS,
} from '@wemblix/client/avatars';
import { registerRootComponent } from 'expo';
import { useEffect, useState } from 'react';
import { View } from 'react-native';

import { BotAvatar } from '../botAvatar';

/** Avatar size in the inbox. */
const SIZE = 62;
const COUNT = 30;

/** "#mascots/live" shows animated mascots, "#shapes/static" shows static shapes. */
function readAddress() {
  // "#mascots/live" becomes "mascots" and "live". Any first part other than "mascots", including
  // an empty hash, selects shapes.
  const [kind, motion] = location.hash.slice(1).split('/');
  return { isMascot: kind === 'mascots', motion: motion as AvatarMotionMode };
}

function AvatarPage() {
  const [{ isMascot, motion }, setShown] = useState(readAddress);
  // A new hash doesn't reload the page, so the listener switches the avatars in place.
  useEffect(() => {
    const follow = () => setShown(readAddress());
    addEventListener('hashchange', follow);
    return () => removeEventListener('hashchange', follow);
  }, []);
  // The remainders cycle through the lists, which gives a fixed mix on each run: avatar 20 gets
  // color 2, shape 2 and activity 4 as a mascot.
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 4 }}>
      {Array.from(Array(COUNT).keys(), (at) => (
        <BotAvatar
          key={at}
          identity={`bot-${at}`}
          color={
            isMascot
              ? `${WEMBLET_AVATAR_COLORS[at % 18]}::shape_${at % 18}`
              : BOT_COLOR_LIST[at % 11]!.hex
          }
          avatarSet={isMascot ? 'wemblet' : 'organic'}
          activity={LOGO_AVATAR_ACTIVITIES[at % 8]}
          status="running"
          size={SIZE}
          motion={motion}
        />
      ))}
    </View>
  );
}

// Registers the page as the root, so importing this module is enough to start it.
registerRootComponent(AvatarPage);
