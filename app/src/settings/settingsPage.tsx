import type { ReactNode, Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import type {
  KeyboardAwareScrollViewProps,
  KeyboardAwareScrollViewRef,
} from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { READABLE_COLUMN_WIDTH, useSideInsets } from '../appearance/insets';
import { useStackedSettings } from '../appearance/textScale';
import { useErrorInView } from '../ui/errorInView';
import { FormScrollView } from '../ui/formScrollView';
import { FormError } from '../ui/settingsRows';

interface SettingsPageProps
  extends Pick<
    KeyboardAwareScrollViewProps,
    'refreshControl' | 'onScroll' | 'keyboardDismissMode'
  > {
  children: ReactNode;
  /** Error of the "Save" button in the header. */
  error?: string;
  /** For pages without `error` that control scrolling themselves. */
  scrollRef?: Ref<KeyboardAwareScrollViewRef>;
}

/** Layout of a settings screen: a scrollable column that avoids the safe area and the keyboard. */
export function SettingsPage({ children, error, scrollRef, ...scroll }: SettingsPageProps) {
  const { bottom } = useSafeAreaInsets();
  // Large text needs the space.
  const paddingHorizontal = useStackedSettings() ? 8 : 16;
  const errorRef = useErrorInView(error);
  return (
    <FormScrollView
      {...scroll}
      ref={scrollRef ?? errorRef}
      contentContainerStyle={[styles.page, useSideInsets(), { paddingBottom: 32 + bottom }]}
    >
      <View style={[styles.column, { paddingHorizontal }]}>
        {children}
        {error && <FormError>{error}</FormError>}
      </View>
    </FormScrollView>
  );
}

const styles = StyleSheet.create({
  page: { alignItems: 'center', paddingTop: 16 },
  column: { width: '100%', maxWidth: READABLE_COLUMN_WIDTH, gap: 24 },
});
