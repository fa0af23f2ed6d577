'use no memo'; // See `stillDrawing`.
import type { PartPose } from '@wemblix/client/avatars';
import type { ReactNode } from 'react';
import type { SharedValue } from 'react-native-reanimated';

import { type BarPose, type BarShape, FollowingBar, FollowingGroup } from './followingSvg';
import { G, Rect } from './svg';

/** A shared value for animated drawings, or a constant for static ones. */
export type Live<Value> = SharedValue<Value> | Value;

/** Constants are plain data. `isSharedValue` of Reanimated would load the whole library. */
const isShared = <Value,>(live: Live<Value>): live is SharedValue<Value> =>
  typeof Object(live).addListener === 'function';

interface Follower<Value, Pose> {
  follows: Live<Value>;
  /** Worklet that is called whenever the value changes. */
  at: (value: Value) => Pose;
}

/** Group of elements with a shared animation. */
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

/** Rectangle with an animated position and height. */
export const MovingBar = <Value,>({ follows, at, ...bar }: Follower<Value, BarPose> & BarShape) =>
  isShared(follows) ? (
    <FollowingBar follows={follows} at={at} {...bar} />
  ) : (
    <Rect {...bar} {...at(follows)} />
  );
