/*
 * Presents a modal that switches between the list of creative apps and the details of one of them,
 * depending on whether `chosen` is set. The workflows and the preview address are read once here
 * and handed to whichever view is shown. Choosing an app in the list sets `chosen`; going back
 * clears it and records the app in the search state. What the user prepares in the details goes
 * straight to the callbacks of the caller, as this component keeps none of it.
 */
import type { CreativeAppContext } from '@wemblix/client/creative';
import type { CreativeApp } from '@wemblix/schema/creative/apps';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableColumn } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { Modal } from '../ui/modal';
import { CreativeAppDetail, type CreativeAppPreparation } from './creativeAppDetail';
import { CreativeAppList, type CreativeAppSearch } from './creativeAppList';
import { useCreativeWorkflows } from './creativeWorkflows';

export interface CreativeAppsSheetProps
  extends CreativeAppPreparation,
    Omit<CreativeAppContext, 'language'> {
  botId: string;
  /** Space of the bot; null for the server's default. */
  spaceId: string | null;
  onClose: () => void;
}

/**
 * Sheet with ready-made prompts for a bot that creates images or videos. Selecting one fills the
 * composer without sending anything.
 */
export function CreativeAppsSheet(props: CreativeAppsSheetProps) {
  // The remaining props in `preparation` are passed unchanged to the details, so a prop added to
  // `CreativeAppPreparation` gets there without a change here.
  const { botId, spaceId, surface, canEdit, canGenerate, onClose, ...preparation } = props;
  const { t, locale } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { top, bottom } = useSafeAreaInsets();
  const { localWorkflows, previewOrigin } = useCreativeWorkflows(botId, spaceId);
  // The list is unmounted while an app is shown. Keeping the search here preserves the query and
  // category until the user comes back.
  const [search, setSearch] = useState<CreativeAppSearch>({ query: '', category: undefined });
  const [chosen, setChosen] = useState<CreativeApp>();
  // The apps have English and Spanish texts only, so a locale such as `de` gets `en`.
  const language = locale === 'es' ? 'es' : 'en';
  // Passes the app that is being left to the list as `lookedAt`, which therefore has to be read
  // from `chosen` before that is cleared. A close request of the modal also ends up here while an
  // app is shown, so it goes back one step instead of closing the sheet; the Close button skips
  // this step.
  const showList = () => {
    setSearch({ ...search, lookedAt: chosen });
    setChosen(undefined);
  };
  return (
    <Modal
      animationType="slide"
      presentationStyle="pageSheet"
      onRequestClose={chosen ? showList : onClose}
    >
      <View
        accessibilityViewIsModal
        style={[styles.page, { paddingTop: top + 14, paddingBottom: bottom }]}
      >
        <View style={styles.column}>
          <View style={styles.header}>
            <Text role="heading" style={styles.title}>
              {t('Creative apps')}
            </Text>
            <NativeActionButton label={t('Close')} prominence="plain" onPress={onClose} />
          </View>
          {chosen ? (
            <CreativeAppDetail
              app={chosen}
              context={{ surface, language, canEdit, canGenerate }}
              previewOrigin={previewOrigin}
              onBack={showList}
              {...preparation}
            />
          ) : (
            <CreativeAppList
              offer={{ surface, localWorkflows, locale: language }}
              search={search}
              setSearch={setSearch}
              previewOrigin={previewOrigin}
              onChoose={setChosen}
            />
          )}
        </View>
      </View>
    </Modal>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    page: { flex: 1, backgroundColor: native.page },
    column: {
      flex: 1,
      ...readableColumn,
      paddingHorizontal: 20,
      gap: 12,
    },
    header: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      gap: 12,
    },
    title: { flexShrink: 1, fontSize: 23, fontWeight: '600', color: native.label },
  });
