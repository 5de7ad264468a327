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
}

/** Ids of options. A colour can also be the person's own: "#" and six hexadecimal digits. */
export interface ThemeChoice {
  colour?: string;
  font?: string;
}
