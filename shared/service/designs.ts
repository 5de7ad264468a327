// Design kits as a gallery offers them, and what a person may change of one; and ready-made pages to begin with.

/** A ready-made page, as the list at "/templates" has it. */
export interface Template {
  /** "blank" is the empty page. */
  slug: string;
  name: string;
  description: string;
  /** Its shelf, such as "presentations". */
  category?: string;
  tags: string[];
}

export interface DesignKit {
  slug: string;
  displayName: string;
  /** Where a page is that wears it. */
  previewUrl: string;
  /** Only when above 0. */
  revision?: number;
  /** Absent when nothing of it can be changed. */
  theme?: KitThemeOptions;
  /** What it is like: for each axis a word of `FACET_VOCAB`. */
  register?: string;
  audience?: string;
  artDirection?: string;
  density?: string;
  background?: string;
  /** "light" or "dark". */
  mode?: string;
}

/** The words by which designs are described and requests are read. */
export const FACET_VOCAB = {
  register: [
    'editorial',
    'business',
    'academic',
    'technical',
    'elegant',
    'friendly',
    'festive',
    'bold',
    'playful',
  ],
  audience: ['adult', 'professional', 'scholar', 'student', 'teen', 'child'],
  artDirection: ['classic', 'minimal', 'geometric', 'typewritten', 'poster', 'cinematic', 'hand-drawn'],
  density: ['airy', 'balanced', 'dense'],
  background: ['white', 'paper', 'colour', 'dark'],
} as const satisfies Readonly<Record<string, readonly string[]>>;

export type FacetAxis = keyof typeof FACET_VOCAB;

/** One thing that was read out of a request. The palette is in free words. */
export interface FacetTag {
  axis: FacetAxis | 'palette';
  value: string;
}

/** What "/templates/popular" and "/templates/search" answer. Numbers are of all designs that match. */
export interface KitShelf {
  /** False: no designs are offered at all. */
  enabled: boolean;
  /** The best first. */
  results: DesignKit[];
  matchCount: number;
  total?: number;
  hasMore: boolean;
  /** By axis, the values on offer with the number of designs that have each. */
  facets?: Record<string, { value: string; count: number }[]>;
  selectedFacets?: Record<string, string[]>;
  /** How the request was read; its first line is a facet line. */
  searchText?: string;
}

/** What "/templates/sample" answers. */
export interface KitSample {
  results: DesignKit[];
  totalKits: number;
  total: number;
  matched: number;
  hasMore: boolean;
}

/** POST "/ai/gen/template-kit": the design for the build of a folder. Without a slug it gets none. */
export interface KitPick {
  folderPath: string;
  slug?: string | null;
  revision?: number;
  theme?: ThemeChoice;
  note?: string;
}

/** "no-job": nothing is built there yet; "parked": the build has stopped and can be taken up again with the design. */
export interface KitPickAnswer {
  ok: boolean;
  reason?: 'no-job' | 'parked-soon' | 'parked' | 'too-late';
}

/** In both lists the kit's own look comes first, as "default". */
export interface KitThemeOptions {
  colours: KitColourOption[];
  fonts: KitFontOption[];
}

export interface KitColourOption {
  id: string;
  swatch: string;
  /** Together they show the theme: surface, ink, primary and accent. */
  swatches?: string[];
}

export interface KitFontOption {
  id: string;
  /** Names of font families. */
  display: string;
  body: string;
  /** The same with all that may stand in for them, as CSS has it. */
  stacks?: [display: string, body: string];
  /** What the web-font service is asked for; empty when there is nothing to fetch. */
  query?: string;
}

/** Ids of options. A colour can also be the person's own: "#" and six hexadecimal digits. */
export interface ThemeChoice {
  colour?: string;
  font?: string;
}
