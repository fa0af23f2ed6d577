/*
 * Answers a search within one space by scanning the world's data directly, without an index.
 * search gathers hits chat by chat, the name first and then the messages with their files and
 * links, and adds routines at the end. The handler takes the world and the space from the
 * signed-in context and only the query from the input.
 */
import { copyableMobileMessageText } from '@wemblix/client/messages';
import { extractLinksFromText, snippetAroundMatch } from '@wemblix/client/search';
import { matchesSearchQuery } from '@wemblix/client/text';
import type { SearchHit } from '@wemblix/schema/thread';
import { signedIn } from './context';
import type { World } from './world';

const MAX_HITS = 25;

/** Searches the names of chats, the text of messages, files and links, then routines. */
function search(world: World, spaceId: string, query: string): SearchHit[] {
  const hits: SearchHit[] = [];
  // Bots and groups get a common shape, so one loop serves both; place holds the id and name that
  // are spread into their hits.
  const bots = world.botsOf(spaceId).map((bot) => ({
    chat: bot,
    place: { botId: bot.id, botName: bot.name },
  }));
  const groups = world.groupsOf(spaceId).map((group) => ({
    chat: group,
    place: { groupId: group.id, groupName: group.name },
  }));
  for (const { chat, place } of [...bots, ...groups]) {
    const { name: title, preview } = chat;
    if (matchesSearchQuery(query, title))
      hits.push({ kind: 'conversation', ...place, title, snippet: preview });
    for (const message of world.threads.get(chat.id)?.messages() ?? []) {
      const { id: messageId, seq, blocks } = message;
      const text = copyableMobileMessageText(message);
      // Shared by the message, file and link hits below, so one message can yield several. The
      // snippet comes from the message text even when a file name matches.
      const found = { ...place, messageId, seq, snippet: snippetAroundMatch(text, query) };
      if (matchesSearchQuery(query, text)) hits.push({ kind: 'message', ...found, title });
      for (const block of blocks)
        if (
          (block.kind === 'image' || block.kind === 'file') &&
          matchesSearchQuery(query, block.name)
        )
          hits.push({ kind: 'file', ...found, title: block.name, artifactId: block.artifactId });
      for (const url of extractLinksFromText(text))
        if (matchesSearchQuery(query, url)) hits.push({ kind: 'link', ...found, title: url, url });
    }
  }
  for (const { id: routineId, name, prompt, botId } of world.routines) {
    // A routine whose bot is not in this space finds no place and is skipped.
    const place = bots.find(({ chat }) => chat.id === botId)?.place;
    if (place && matchesSearchQuery(query, name, prompt))
      hits.push({ kind: 'routine', ...place, title: name, snippet: prompt, routineId });
  }
  // Cuts after collecting, so the order above decides: with 25 hits in chats, no routine is
  // returned.
  return hits.slice(0, MAX_HITS);
}

const { search: searching } = signedIn;

export const searchProcedures = {
  search: {
    query: searching.query.handler(({ context: { world, spaceId }, input }) => ({
      hits: search(world, spaceId, input.q),
    })),
  },
};
