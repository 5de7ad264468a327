/** A kind of paper, with its names in many languages; "xx" stands for names of no particular one. */
export interface DocFamily {
  id: string;
  group: string;
  /** Language to singular names. */
  aliases: Record<string, string[]>;
  /** Language to plural names. */
  plurals: Record<string, string[]>;
  /** It comes again each month, quarter or year. */
  periodic?: true;
}

/** The name of a document family, found in a text. */
export interface FamilyHit {
  family: string;
  text: string;
  start: number;
  end: number;
  plural: boolean;
  lang: string;
}
