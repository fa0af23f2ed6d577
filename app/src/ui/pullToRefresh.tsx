import { RefreshControl, type RefreshControlProps } from 'react-native';

import { useMobileTokens } from '../appearance/theme';

/** `refreshControl` of a list in the colors of the theme. */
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
