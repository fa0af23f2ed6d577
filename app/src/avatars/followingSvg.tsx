/*
 * Moves SVG groups and bars along with a shared value, without a React render for each change.
 * `at` turns the current value into a pose, and `useAnimatedProps` applies it to the native view
 * whenever `follows` changes.
 */
import type { PartPose } from '@wemblix/client/avatars';
import type { ReactNode, Ref } from 'react';
import {
  createAnimatedComponent,
  type SharedValue,
  useAnimatedProps,
} from 'react-native-reanimated';

import { G, Rect, type RectProps } from './svg';

interface Follower<Value, Pose> {
  follows: SharedValue<Value>;
  at: (value: Value) => Pose;
}

export interface FollowingGroupProps<Value> extends Follower<Value, PartPose> {
  children: ReactNode;
}

export interface BarPose {
  x: number;
  y: number;
  height: number;
}
export type BarShape = Pick<RectProps, 'width' | 'rx' | 'fill'>;
export type FollowingBarProps<Value> = Follower<Value, BarPose> & BarShape;

interface PosedGroupProps extends Partial<PartPose> {
  ref?: Ref<G<unknown>>;
  children?: ReactNode;
}

/** The native view has a `matrix` prop, but the component calls it `transform`. */
const PosedGroup = ({ matrix, ...props }: PosedGroupProps) => <G transform={matrix} {...props} />;

/**
 * Created once, since a new component type on each render would remount the views.
 */
const AnimatedGroup = createAnimatedComponent(PosedGroup);
const AnimatedBar = createAnimatedComponent(Rect);

export function FollowingGroup<Value>({ follows, at, children }: FollowingGroupProps<Value>) {
  // This callback runs as a worklet, so `at` has to be one too.
  const pose = useAnimatedProps(() => at(follows.value));
  return <AnimatedGroup animatedProps={pose}>{children}</AnimatedGroup>;
}

export function FollowingBar<Value>({ follows, at, ...bar }: FollowingBarProps<Value>) {
  const pose = useAnimatedProps(() => at(follows.value));
  return <AnimatedBar {...bar} animatedProps={pose} />;
}
