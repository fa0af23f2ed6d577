/*
 * Presents one creative app with its artwork, optional brief fields and a button for each action
 * that the context allows. A press builds the prompt from the action and the brief. The prompt
 * goes straight to onPrepare, or waits until pickFile has added a file if the action needs one.
 * The brief is held here and is lost when the component unmounts.
 */
import {
  type CreativeAppAction,
  type CreativeAppContext,
  creativeAppActions,
  generationPrompt,
  lacksHeadline,
  type MediaKind,
  takesDesignBrief,
  takesReferenceImage,
} from '@wemblix/client/creative';
import { emptyDesignBrief } from '@wemblix/schema/creative';
import type { CreativeApp } from '@wemblix/schema/creative/apps';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { showAlert } from '../platform/alerts';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';
import { FormScrollView } from '../ui/formScrollView';
import { FormError } from '../ui/settingsRows';
import { AppArtwork } from './appArtwork';
import { ImageBriefFields } from './imageBriefFields';

export interface CreativeAppPreparation {
  onPrepare: (prompt: string) => void;
  /** Attaches one file of these kinds. Resolves to false if none was added. */
  pickFile: (kinds: readonly MediaKind[]) => Promise<boolean>;
  /** Lists the files that were skipped, and why. */
  attachmentNotice: string | null;
}

interface CreativeAppDetailProps extends CreativeAppPreparation {
  app: CreativeApp;
  context: CreativeAppContext;
  previewOrigin: string | undefined;
  onBack: () => void;
}

/** Details of an app, its options and the buttons to start. */
export function CreativeAppDetail(props: CreativeAppDetailProps) {
  const { app, context, previewOrigin, onBack, onPrepare, pickFile, attachmentNotice } = props;
  const { language } = context;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const [brief, setBrief] = useState(emptyDesignBrief);
  const [showsNotice, setShowsNotice] = useState(false);
  const { busy, run } = useBusyAction();
  // A ref, not state, because the code after an await must read the current value and not the one
  // from its own render.
  const isOpen = useRef(true);
  useEffect(() => {
    // Set again on each run of the effect: in development, Strict Mode runs the cleanup once right
    // after mounting, which would otherwise leave this false.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const hasBrief = takesDesignBrief(app, context);
  // A missing headline matters only if the app takes a brief.
  const isBlocked = hasBrief && lacksHeadline(brief);
  const actions = creativeAppActions(app, context, t);

  // The prompt is complete before the picker opens, so later edits of the brief don't change it.
  const prepareWithFile = (kinds: readonly MediaKind[], prompt: string) =>
    run(async () => {
      // Removes the notice of an earlier attempt before a new one starts.
      setShowsNotice(false);
      // Turns a rejection into undefined, which gives three outcomes: true continues, false shows
      // the notice about skipped files, and undefined shows an alert.
      const added = await pickFile(kinds).catch(() => undefined);
      // The user may have closed the details while the picker was open; a late result must then
      // neither prepare a prompt nor show an alert.
      if (!isOpen.current) return;
      if (added === undefined) void showAlert(t('Could not open the file'));
      else if (added) onPrepare(prompt);
      else setShowsNotice(true);
    });
  const prepare = (action: CreativeAppAction) => {
    // The brief is left out for apps that don't take one, so its empty default doesn't enter the
    // prompt.
    const prompt = generationPrompt(action, hasBrief ? brief : undefined, language);
    if (action.fileKinds) void prepareWithFile(action.fileKinds, prompt);
    else onPrepare(prompt);
  };

  // Only actions that generate are blocked by a missing headline, and only those with fileKinds
  // show the busy state. The label serves as the key, so labels must be unique within one app. The
  // notice needs both the flag and a text from the parent.
  return (
    <FormScrollView contentContainerStyle={styles.column}>
      <NativeActionButton
        label={t('Back')}
        prominence="quiet"
        icon={{ android: 'chevron-back' }}
        disabled={busy}
        onPress={onBack}
      />
      <AppArtwork app={app} name={app.name[language]} origin={previewOrigin} detail />
      <Text role="heading" style={styles.name}>
        {app.name[language]}
      </Text>
      <Text style={styles.description}>{app.description[language]}</Text>
      {hasBrief && (
        <ImageBriefFields
          value={brief}
          onChange={setBrief}
          language={language}
          referenceChoice={takesReferenceImage(app)}
        />
      )}
      {actions.map((action) => (
        <NativeActionButton
          key={action.label}
          label={t(action.label)}
          prominence={action.generates ? 'primary' : 'quiet'}
          fill
          disabled={action.generates && isBlocked}
          busy={action.fileKinds && busy}
          onPress={() => prepare(action)}
        />
      ))}
      {actions.length === 0 && (
        <Text style={styles.description}>{t('Generation is unavailable for this chat.')}</Text>
      )}
      {showsNotice && attachmentNotice && <FormError>{attachmentNotice}</FormError>}
    </FormScrollView>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    column: { gap: 16, paddingBottom: 24 },
    name: { fontSize: 23, fontWeight: '600', color: native.label },
    description: { fontSize: 17, lineHeight: 22, color: native.secondaryLabel },
  });
