/*
 * Draws a small centered bar, which is only a picture: the view handles no gestures.
 */
import { StyleSheet, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';

/** The drag handle of a sheet. */
export function SheetHandle() {
  const tokens = useMobileTokens();
  return <View style={[styles.handle, { backgroundColor: tokens.mutedForeground }]} />;
}

/**
 * With its margins, the handle takes 30 of the sheet's height.
 */
const styles = StyleSheet.create({
  handle: {
    width: 32,
    height: 4,
    borderRadius: 2,
    marginTop: 16,
    marginBottom: 10,
    alignSelf: 'center',
    opacity: 0.4,
  },
});
