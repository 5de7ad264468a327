// Asking for a page that begins as a design kit, and the words that an open deck brings into its new design.
import type { ThemeChoice } from '../../service/designs.ts';
import type { StartOutline } from './writer-ask.ts';

/** Makes the page, or gives the one that is there another design. */
export const FROM_KIT_ROUTE = '/files/from-kit';

export interface FromKitRoutes {
  'POST /files/from-kit': { body: FromKitRequest; answer: { success: boolean; filePath: string } };
}

/** No design, but a place for all words. It is in no gallery. */
export const PLAIN_KIT = 'plain';

/** The note on the choice that a folder's pages keep the design that they have. */
export const KEEPS_DESIGN = 'reuse';

/** The design that a page wears. Null for a page without one, and for a look that has no name. */
export function designWornBy(html: string): string | null {
  const slug = /<style\b[^>]*\sdata-lx-(?:doc|deck|web)-design="([\w.-]+)"/.exec(html)?.[1];
  return slug && slug !== 'own' ? slug : null;
}

/** What a slide can be in every kit. */
export const SLIDE_ROLES = ['cover', 'section', 'content', 'closing'] as const;
export type SlideRole = (typeof SLIDE_ROLES)[number];

export const DECK_WORDS_LIMITS = { slides: 300, texts: 60, title: 200, kicker: 60, holds: 160 } as const;

/** What a slide says, without its look. */
export interface DeckSlideWords {
  role: SlideRole;
  /** What still has to be written on it. */
  holds?: string;
  title: string;
  /** A few words above the title. */
  kicker?: string;
  /** One for each block of text, whose lines are apart by line breaks. */
  texts: string[];
  /** What only the speaker sees. */
  notes?: string;
  /** Presentations pass the slide over. */
  isSkipped?: true;
}

/** What an empty place says until something is written there. */
export interface SlotHints {
  title?: string;
  heading?: string;
  text?: string;
  label?: string;
}

export interface FromKitRequest {
  folderPath: string;
  fileName: string;
  kitSlug: string;
  kitRevision?: unknown;
  /** The one that will be written in. A page that is replaced keeps its own. */
  language?: string;
  /** "presentation", "doc" or "webpage". */
  face: string;
  /** Takes the place of the file; otherwise the page gets a free name. */
  replace?: boolean;
  /** The page from which the words of a replaced deck were read, where others may be writing: what they have written since comes along. */
  readFrom?: string;
  deck?: { slides: readonly DeckSlideWords[] };
  outline?: StartOutline;
  title?: string;
  hints?: SlotHints;
  /** Other colours or typefaces than the kit's own. */
  theme?: ThemeChoice;
}
