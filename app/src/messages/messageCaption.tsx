/*
 * Draws the text of a message in one of two ways: user text stays plain, with links and mentions
 * picked out, and other roles go through the markdown renderer. How mentions look and how pages
 * open comes from contexts, so the components around the text decide whether names become links.
 */
import type { Appearance, Tokens } from '@wemblix/client/appearance';
import {
  type MentionRun,
  splitMentionText,
  type UserMentionTarget,
} from '@wemblix/client/markdown';
import type { MessageRole } from '@wemblix/schema/thread';
import { useContext } from 'react';

import { ChatMarkdown } from '../markdown/chatMarkdown';
import { inOrder } from '../markdown/inOrder';
import {
  MessageMentionsContext,
  OpenPageContext,
  UserMentionsContext,
} from '../markdown/markdownContexts';
import { LinkifiedText } from '../markdown/markdownLinks';
import { UserMention } from './mentions';

interface MessageCaptionProps {
  role: MessageRole;
  text: string;
  tokens: Tokens;
  colorScheme: Appearance;
  streaming?: boolean;
}

/** The text of a message: plain for users, markdown for bots. */
export function MessageCaption(props: MessageCaptionProps) {
  const { role, text, tokens, colorScheme, streaming } = props;
  const renderMention = useContext(MessageMentionsContext);
  const openPage = useContext(OpenPageContext);
  // Stays below the context reads, since hooks must run in the same order on every render.
  if (role === 'user') return <UserText text={text} tokens={tokens} />;
  return (
    <ChatMarkdown
      palette={tokens}
      colorScheme={colorScheme}
      streaming={streaming}
      renderMention={renderMention}
      onOpenPage={openPage}
    >
      {text}
    </ChatMarkdown>
  );
}

function UserText({ text, tokens }: Pick<MessageCaptionProps, 'text' | 'tokens'>) {
  const mentions = useContext(UserMentionsContext);
  const color = tokens.chatUserForeground;
  const renderPart = ({ text: part, target }: MentionRun<UserMentionTarget>) =>
    mentions && target ? (
      <UserMention
        target={target}
        label={part.slice(1)}
        color={color}
        onOpenBot={mentions.onOpenBot}
      />
    ) : (
      part
    );
  const drawText = (run: string) =>
    inOrder(splitMentionText(run, mentions?.targets ?? []).map(renderPart));
  // Without a mentions context, `renderText` is undefined and the text is not split at all. Links
  // take the color of the text around them.
  return (
    <LinkifiedText
      color={color}
      linkColor={color}
      palette={tokens}
      renderText={mentions ? drawText : undefined}
      onOpenPage={useContext(OpenPageContext)}
    >
      {text}
    </LinkifiedText>
  );
}
