import type { PageDetail, PageVisibility } from '@wemblix/schema/artifacts';

/** Who can see a page, as far as it is known. */
interface PageSharing {
  /** Null when the server could not tell. */
  visibility: PageVisibility | null;
  shareUrl: string | null;
}

export interface PageShareState extends PageSharing {
  /** What is being saved. */
  pending: PageVisibility | null;
  /** The last change failed. */
  error: boolean;
}

type SavedSharing = Pick<PageDetail, 'visibility' | 'shareUrl'>;

export type PageShareEvent =
  | ({ type: 'loaded' | 'saved' } & SavedSharing)
  | { type: 'choose'; visibility: PageVisibility }
  /** With the page as it was read again, if it could be. */
  | { type: 'failed'; visibility: PageVisibility; actual: SavedSharing | null };

export const pageShareState = ({ visibility, shareUrl }: PageSharing): PageShareState => ({
  visibility,
  shareUrl,
  pending: null,
  error: false,
});

export function reducePageShare(state: PageShareState, event: PageShareEvent): PageShareState {
  const { visibility } = event;
  switch (event.type) {
    case 'loaded':
      return pageShareState(event);
    case 'choose':
      if (visibility === (state.pending ?? state.visibility)) return state;
      return { ...state, pending: visibility, error: false };
    case 'saved':
      return visibility === state.pending ? pageShareState(event) : state;
    case 'failed': {
      if (visibility !== state.pending) return state;
      const actual = event.actual ?? { visibility: null, shareUrl: null };
      return { ...pageShareState(actual), error: true };
    }
  }
}

/** The address to hand out: none while it is about to change. */
export const pageShareLink = ({ visibility, shareUrl, pending }: PageShareState): string | null =>
  pending === null && visibility === 'link' ? shareUrl : null;
