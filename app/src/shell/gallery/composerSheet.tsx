/*
 * Runs the real composer and its dock against made-up data. Buttons at the top switch the
 * conversation between working, group, reply and quoting. The dock reports its height back to the
 * scroll view, and attachments flow from one hook into both the dock and the composer. Sending
 * does not reach a server: the composer's snapshot is printed into the thread as text and the
 * composer is then reset.
 */
import { buildComposerMentionOptions } from '@wemblix/client/composer';
import { aMessage } from '@wemblix/client/testing';
import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';
import { useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { useMobileTokens } from '../../appearance/theme';
import { useThreadAttachments } from '../../composer/attachmentState';
import { QuoteSheet } from '../../composer/quoteSheet';
import { type ComposerHandle, ThreadComposer } from '../../composer/threadComposer';
import { ThreadComposerDock } from '../../thread/writing/composerDock';
import { NativeActionButton } from '../../ui/actionButton';
import { Line } from './line';

/**
 * Built once with an empty query, so the composer receives the same list on each render. The
 * entries cover bots, a group, a routine and connectors, one of them connected and one still in
 * need of sign-in.
 */
const mentions = buildComposerMentionOptions({
  query: '',
  includeEveryone: true,
  bots: [
    { id: 'mira', name: 'Mira', color: '#FF5EB1', avatarSet: 'organic' },
    { id: 'ana', name: 'Ana Bel', color: '#2A92FE' },
    { id: 'otto', name: 'Otto', color: '#00C972' },
  ],
  groups: [{ id: 'ops', name: 'Ops' }],
  routines: [{ id: 'daily', name: 'Daily report', crons: ['30 14 * * 1-5'], botId: 'mira' }],
  connectors: [
    { id: 'mail', name: 'Mail', authStatus: 'connected', connectionId: 'mail' },
    { id: 'catalog:hub:notes', name: 'Notes', authStatus: 'needs_auth' },
  ],
});

/**
 * The name doubles as id, so the names must differ from one another. The description is long on
 * purpose of overflowing its row.
 */
const skills: AgentSkillCatalogEntry[] = ['Write a PDF', 'Read a spreadsheet', 'Plan a trip'].map(
  (name) => ({
    id: name,
    name,
    description: `${name} in a few steps, each of which is told in so many words that they do not fit.`,
    source: 'builtin',
    readOnly: true,
  }),
);

/**
 * Serves twice: as the target of a reply in the dock and as the message from which QuoteSheet
 * takes a quote. It has two text blocks, the first with markup and a paragraph break.
 */
const answered = aMessage({
  role: 'bot',
  blocks: [
    { kind: 'text', text: 'I have **moved** the meeting to Friday.\n\nAnything else?' },
    { kind: 'text', text: 'The room is booked too.' },
  ],
});

/** A conversation with a reply that streams continuously, which must not rerender the composer. */
export function ComposerSheet() {
  const tokens = useMobileTokens();
  // The handle gives access to the draft, which lives in the composer and not in this component's
  // state.
  const composer = useRef<ComposerHandle>(null);
  const attachments = useThreadAttachments({ botId: 'gallery' }, null, false, null);
  const [isWorking, setWorking] = useState(false);
  // While on, the composer gets no botId. The attachments hook above keeps its fixed id either
  // way.
  const [isGroup, setGroup] = useState(false);
  const [isReply, setReply] = useState(false);
  const [quote, setQuote] = useState<string | null>(null);
  const [isQuoting, setQuoting] = useState(false);
  // Used as the bottom padding of the scroll view, so that the end of the thread can be scrolled
  // clear of the dock as the dock grows or shrinks.
  const [height, setHeight] = useState(0);
  const [sent, setSent] = useState('');
  const [words, setWords] = useState(0);
  // Adds a word every 50 ms and starts over after 399, so one round lasts 400 × 50 ms, or 20
  // seconds. The cleanup clears the timer when work stops or the sheet goes away. The count is
  // kept, so the text stays as it was and continues from there.
  useEffect(() => {
    if (!isWorking) return;
    const timer = setInterval(() => setWords((count) => (count + 1) % 400), 50);
    return () => clearInterval(timer);
  }, [isWorking]);

  // A plain function that returns an element, not a component. Defined as a component in here, it
  // would be a new type on each render and its buttons would be mounted anew.
  const toggle = (label: string, isOn: boolean, change: (on: boolean) => void) => (
    <NativeActionButton
      label={label}
      size="compact"
      fill={false}
      selected={isOn}
      onPress={() => change(!isOn)}
    />
  );
  return (
    <>
      <Line>
        {toggle('Works', isWorking, setWorking)}
        {toggle('Group', isGroup, setGroup)}
        {toggle('Reply', isReply, setReply)}
        {toggle('Quote', isQuoting, setQuoting)}
      </Line>
      <View style={[styles.thread, { borderColor: tokens.border }]}>
        <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: height }}>
          <Text style={{ color: tokens.foreground }}>{'word '.repeat(words)}</Text>
          <Text style={{ color: tokens.mutedForeground }}>{sent}</Text>
        </ScrollView>
        <ThreadComposerDock
          columnPadding={styles.column}
          onHeight={setHeight}
          replyTarget={isReply ? answered : null}
          replyAuthor="Mira"
          replyQuote={quote}
          onDismissReply={() => {
            // The quote goes along with the reply. If it stayed, the next reply would open with
            // the old quote.
            setReply(false);
            setQuote(null);
          }}
          attachmentNotice={attachments.attachmentNotice}
          attachments={attachments.activePendingAttachments}
          onRemoveAttachment={(id) =>
            attachments.setPendingAttachments((files) => files.filter((file) => file.id !== id))
          }
        >
          <ThreadComposer
            ref={composer}
            draftScope={null}
            composerMentionTargets={mentions}
            agentSkills={skills}
            composerPrompt="Message Mira"
            attachmentIds={attachments.activePendingAttachments.map(({ id }) => id)}
            botId={isGroup ? undefined : 'gallery'}
            working={isWorking}
            sending={false}
            attachActions={attachments.attachActions}
            attachFrom={attachments.attachFrom}
            send={() => {
              // The snapshot has to be read before the reset, which would otherwise leave nothing
              // of the draft to print.
              setSent(JSON.stringify(composer.current?.snapshot(), null, 1));
              composer.current?.reset();
            }}
            stop={() => setWorking(false)}
            startVoiceCall={() => setSent('Ring, ring')}
            onSlashAction={setSent}
          />
        </ThreadComposerDock>
      </View>
      {isQuoting && (
        <QuoteSheet
          message={answered}
          onCancel={() => setQuoting(false)}
          onQuote={(words) => {
            // This parameter is the quoted text and hides the word counter of the same name. A
            // quote is shown as part of a reply, so picking one also turns Reply on before the
            // sheet closes.
            setQuote(words);
            setReply(true);
            setQuoting(false);
          }}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  thread: { height: 560, borderWidth: 1, borderRadius: 12, overflow: 'hidden' },
  column: { paddingHorizontal: 16 },
});
