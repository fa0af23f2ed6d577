import { RefreshControl, type RefreshControlProps } from 'react-native';

import { useMobileTokens } from '../appearance/theme';

/** For the `refreshControl` of a list: Android's own is a white disc, whatever lies behind it. */
export function PullToRefresh(props: RefreshControlProps) {
  const tokens = useMobileTokens();
  return (
    <RefreshControl
      colors={[tokens.foreground]}
      progressBackgroundColor={tokens.popover}
      {...props}
    />
  );
}
