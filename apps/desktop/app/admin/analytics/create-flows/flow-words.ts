// What the create flows and their runs are called.
import { labelFor } from '../sheet/labels.ts';

/**
 * Holds the words and colours that the cards and the replay share. The keys have to match the ids
 * that come with the figures. FLOW_KIND ties a flow to the kind under which chat counts its runs,
 * and a flow without an entry there shows no chat stages.
 */
const FLOW_LABEL = {
  'deck-ai': 'Decks',
  'doc-ai': 'Documents',
  'webpage-ai': 'Web pages',
  'sheet-ai': 'Spreadsheets',
  'form-ai': 'Forms',
  'image-ai': 'Pictures',
  'infographic-ai': 'Infographics',
  'video-ai': 'Video explainers',
  'audio-ai': 'Audio',
  'ai-create': 'Anything',
  'ai-feed': 'From the feed',
  'ai-edit-page': 'Changed pages',
  'ai-folder-edit': 'Changed folders',
  'ai-customize': 'Customized copies',
  'deck-template': 'Decks by template',
  'doc-template': 'Documents by template',
};
export const flowLabel = (flow: string): string => labelFor(FLOW_LABEL, flow);

/** What chat makes by each flow. */
export const FLOW_KIND: Readonly<Record<string, string>> = {
  'deck-ai': 'deck',
  'doc-ai': 'doc',
  'webpage-ai': 'page',
  'sheet-ai': 'sheet',
  'form-ai': 'form',
  'image-ai': 'image',
  'infographic-ai': 'infographic',
  'video-ai': 'explainer',
  'ai-create': 'project',
};

/**
 * The order of these keys is also the order of the doors in the card with the ways in.
 */
export const ENTRY_LABEL = { feed: 'From the feed', menu: 'From the app', chat: 'From a chat' } as const;

/**
 * A run that is still going has null for its outcome, which is answered before the lookup and so
 * needs no word here.
 */
const OUTCOME_LABEL = { completed: 'Finished', abandoned: 'Given up', failed: 'Failed' };
export const outcomeLabel = (outcome: string | null): string =>
  outcome === null ? 'Still going' : labelFor(OUTCOME_LABEL, outcome);

/** None for a word that nobody knows. */
export const OUTCOME_COLOR: Readonly<Record<string, string>> = {
  completed: 'var(--ds-good)',
  abandoned: 'var(--ds-warn)',
  failed: 'var(--ds-danger)',
};
