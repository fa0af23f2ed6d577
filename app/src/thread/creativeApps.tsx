/*
 * Offers the creative prompts for the bot of a chat. `open` loads the sheet's module and stores
 * its component with the bot's id; the sheet then renders until it is closed or a prompt is
 * chosen.
 */
import { creativeSurface, creativeTool } from '@wemblix/client/creative';
import { type ReactNode, useState } from 'react';

import { useI18n } from '../appearance/language';
import type { ThreadAttachments } from '../composer/attachmentState';
import type { CreativeAppsSheet } from '../creative/creativeAppsSheet';
import { showAlert } from '../platform/alerts';
import type { RosterBot } from './threadContext';

interface CreativeApps {
  /** Undefined while loading. */
  bot: RosterBot | undefined;
  spaceId: string | null;
  readOnly: boolean;
  attachments: ThreadAttachments;
  /** Inserts a prompt into the composer. */
  insert: (prompt: string) => void;
}

// Loaded on demand, since it includes the large catalog.
const loadSheet = () => import('../creative/creativeAppsSheet');

/** The sheet with creative prompts. `open` is undefined if the bot doesn't support them. */
export function useCreativeApps(options: CreativeApps): { open?: () => void; sheet: ReactNode } {
  const { bot, spaceId, readOnly, attachments, insert } = options;
  const { t } = useI18n();
  const [opened, setOpened] = useState<{ botId: string; Sheet: typeof CreativeAppsSheet }>();
  // A read-only chat has no surface, so it gets neither `open` nor a sheet.
  const surface = readOnly ? undefined : creativeSurface(bot?.workspace);
  // Must stay below the hooks, which have to run in the same order on each render.
  if (!bot || !surface) return { sheet: null };

  const botId = bot.id;
  const open = () => {
    // The id is the one from the time of the press. If the chat shows another bot when loading
    // ends, the comparison below keeps the sheet hidden.
    loadSheet().then(
      (module) => setOpened({ botId, Sheet: module.CreativeAppsSheet }),
      () => showAlert(t('Something went wrong. Try again.')),
    );
  };
  const close = () => setOpened(undefined);
  const sheet = opened?.botId === botId && (
    <opened.Sheet
      key={botId}
      botId={botId}
      spaceId={spaceId}
      surface={surface}
      canEdit={bot.canEdit !== false}
      canGenerate={!bot.disabledBuiltinTools?.includes(creativeTool[surface])}
      attachmentNotice={attachments.attachmentNotice}
      pickFile={attachments.pickCreativeFile}
      onClose={close}
      onPrepare={(prompt) => {
        // The prompt goes into the composer; nothing is sent here.
        insert(prompt);
        close();
      }}
    />
  );
  return { open, sheet };
}
