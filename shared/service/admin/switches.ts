// What the staff switch for everybody at once, and the prompts that links name.

/** By the words of their routes. */
export const FLAG_NAMES = [
  'site-gallery',
  'content-gen-auto-media',
  'page-validation',
  'gen-wait-game-experiment',
] as const;
export type FlagName = (typeof FLAG_NAMES)[number];

export interface FlagState {
  enabled: boolean;
}

export type FlagStates = Record<FlagName, FlagState>;

/** The answers of AI calls that are kept, and given again to whoever asks the same. */
export interface ResultCache {
  callIds: string[];
  counts: Record<string, { hit: number; miss: number }>;
  sizes: { callId: string; entries: number; budget: number }[];
}

export interface WipeAnswer {
  wiped?: { callId: string; deleted?: number }[];
}

export interface PromptLinkText {
  text: string;
  /** The English text has changed since. */
  isStale: boolean;
  isByHand: boolean;
}

export interface PromptLinkRow {
  id: string;
  slug: string;
  /** How often somebody has followed it. */
  uses: number;
  /** By locale. */
  texts: Record<string, PromptLinkText>;
  missingLocales: string[];
  localesStale: number;
}

export interface TranslateAnswer {
  filled?: string[];
  failed?: string[];
}

/** The calls of one kind to one vendor, by what was added to their prompts. */
export interface AugmentationRow {
  callId: string;
  vendor: string;
  /** The hash of what is added. */
  version: string;
  /** How long that is. */
  addedTokens: number;
  augmented: CallCount;
  /** Those without it. */
  plain: CallCount;
}

interface CallCount {
  calls: number;
  failed: number;
}
