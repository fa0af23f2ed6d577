import type { PartPose } from '@wemblix/client/avatars';
import type { ReactNode } from 'react';
import type { SharedValue } from 'react-native-reanimated';

import { type BarPose, type BarShape, FollowingBar, FollowingGroup } from './followingSvg';
import { G, Rect } from './svg';

/** What the parts of a drawing follow: a value of the UI thread, or one that stands still. */
export type Live<Value> = SharedValue<Value> | Value;

/** A value that stands still is plain data. The library's own test would load the library. */
const isShared = <Value,>(live: Live<Value>): live is SharedValue<Value> =>
  typeof Object(live).addListener === 'function';

interface Follower<Value, Pose> {
  follows: Live<Value>;
  /** Runs on the UI thread, each time that the value changes. */
  at: (value: Value) => Pose;
}

/** Part of a drawing that moves as a whole. */
export function MovingGroup<Value>({
  follows,
  at,
  children,
}: Follower<Value, PartPose> & { children: ReactNode }) {
  if (isShared(follows))
    return (
      <FollowingGroup follows={follows} at={at}>
        {children}
      </FollowingGroup>
    );
  const { matrix, opacity } = at(follows);
  return (
    <G transform={matrix} opacity={opacity}>
      {children}
    </G>
  );
}

/** An upright bar that moves and grows. */
export const MovingBar = <Value,>({ follows, at, ...bar }: Follower<Value, BarPose> & BarShape) =>
  isShared(follows) ? (
    <FollowingBar follows={follows} at={at} {...bar} />
  ) : (
    <Rect {...bar} {...at(follows)} />
  );
