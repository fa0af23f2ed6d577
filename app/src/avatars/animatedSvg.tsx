import type { PartPose } from '@wemblix/client/avatars';
import type { ReactNode, Ref } from 'react';
import {
  createAnimatedComponent,
  isSharedValue,
  type SharedValue,
  useAnimatedProps,
} from 'react-native-reanimated';
import { G, Rect, type RectProps } from 'react-native-svg';

/** What the parts of a drawing follow: a value of the UI thread, or one that stands still. */
export type Live<Value> = SharedValue<Value> | Value;

interface Follower<Value, Pose> {
  follows: Live<Value>;
  /** Runs on the UI thread, each time that the value changes. */
  at: (value: Value) => Pose;
}

export interface MovingGroupProps<Value> extends Follower<Value, PartPose> {
  children: ReactNode;
}

interface BarPose {
  x: number;
  y: number;
  height: number;
}
export interface MovingBarProps<Value>
  extends Follower<Value, BarPose>,
    Pick<RectProps, 'width' | 'rx' | 'fill'> {}

interface PosedGroupProps extends Partial<PartPose> {
  ref?: Ref<G<unknown>>;
  children?: ReactNode;
}

/** The device's own view takes the numbers as `matrix`; the component knows them as `transform`. */
const PosedGroup = ({ matrix, ...props }: PosedGroupProps) => <G transform={matrix} {...props} />;

const AnimatedGroup = createAnimatedComponent(PosedGroup);
const AnimatedBar = createAnimatedComponent(Rect);

/** Part of a drawing that moves as a whole. */
export function MovingGroup<Value>({ follows, at, children }: MovingGroupProps<Value>) {
  return isSharedValue<Value>(follows) ? (
    <FollowingGroup follows={follows} at={at}>
      {children}
    </FollowingGroup>
  ) : (
    <PosedGroup {...at(follows)}>{children}</PosedGroup>
  );
}

function FollowingGroup<Value>({
  follows,
  at,
  children,
}: MovingGroupProps<Value> & { follows: SharedValue<Value> }) {
  const pose = useAnimatedProps(() => at(follows.value));
  return <AnimatedGroup animatedProps={pose}>{children}</AnimatedGroup>;
}

/** An upright bar that moves and grows. */
export function MovingBar<Value>({ follows, at, ...bar }: MovingBarProps<Value>) {
  return isSharedValue<Value>(follows) ? (
    <FollowingBar follows={follows} at={at} {...bar} />
  ) : (
    <Rect {...bar} {...at(follows)} />
  );
}

function FollowingBar<Value>({
  follows,
  at,
  ...bar
}: MovingBarProps<Value> & { follows: SharedValue<Value> }) {
  const pose = useAnimatedProps(() => at(follows.value));
  return <AnimatedBar {...bar} animatedProps={pose} />;
}
