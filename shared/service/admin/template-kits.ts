// What the staff's side of the service answers about design kits.
import type { DesignKit } from '../designs.ts';

export const KIT_AXES = ['register', 'audience', 'density', 'artDirection'] as const;
export type KitAxis = (typeof KIT_AXES)[number];

/** The axes hold what the kit was ordered to be. */
export interface TemplateKit extends Record<KitAxis, string> {
  slug: string;
  displayName: string;
  version: string;
  /** Its pages; each has a file of that name. */
  faces: string[];
  /** People can choose it. */
  enabled: boolean;
  /** What it turned out to be, by which it is found. */
  facets: Partial<Record<KitAxis, string>>;
  /** What else is known of it. */
  secondary: { spine?: unknown } & Record<string, unknown>;
}

export interface TemplateKits {
  kits: TemplateKit[];
  /** Of all that match, also those beyond the page. */
  total: number;
}

export interface KitFacetCounts {
  axes: Record<string, { value: string; count: number }[]>;
}

export interface KitVersion {
  version: string;
  kits: number;
}

export interface KitSearch {
  results?: DesignKit[];
  /** The text that the search ran on. */
  searchText?: string;
  error?: string;
}

export interface KitTranslation {
  language: string;
  done: number;
  total: number;
  isRunning: boolean;
}

export interface KitTranslationAnswer {
  started: boolean;
  /** Why nothing has started. */
  reason?: string;
}
