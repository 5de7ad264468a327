// The AI calls by their ids, which name them in routing, limits and statistics.

export interface AiCall {
  /**
   * Compared as a whole and with its case: "element-create.image" and
   * "element-create.image.search" are two calls, and neither stands in for the other.
   */
  id: string;
  /** Older ids of the same call. */
  legacy?: string[];
}

/**
 * Ids have to be unique, as a lookup stops at the first match and a second entry with the same id
 * would never be found. When an id changes, the old one belongs in the entry's legacy list, or
 * lookups by it give undefined.
 */
export const AI_CALLS: readonly AiCall[] = [
  { id: 'chat.assistant' },
  { id: 'chat.page-edit-inline' },
  { id: 'chat.file-edit' },
  { id: 'doc.proofread' },
  { id: 'doc.define' },
  { id: 'doc.translate' },
  { id: 'doc.cite-lookup' },
  { id: 'image-gen.draw' },
  { id: 'image-gen.prompt' },
  { id: 'autocomplete.word' },
  { id: 'autocomplete.sentence' },
  { id: 'autocomplete.paragraph' },
  { id: 'autocomplete.block' },
  { id: 'autocomplete.gap' },
  { id: 'autocomplete.asked' },
  { id: 'autocomplete.boxes' },
  { id: 'autocomplete.ideas' },
  { id: 'autocomplete.describe' },
  { id: 'autocomplete.outline-start' },
  { id: 'page-intelligence.name' },
  { id: 'page-intelligence.look' },
  { id: 'page-intelligence.next-step' },
  { id: 'page-intelligence.start' },
  { id: 'diagram.connect' },
  { id: 'diagram.next' },
  { id: 'create.doc-section' },
  { id: 'create.capture-page' },
  { id: 'create.web-page' },
  { id: 'create.deck-slides' },
  { id: 'audio.script' },
  { id: 'audio.record' },
  { id: 'audio.transcribe' },
  { id: 'slides-video.motion' },
  { id: 'slides-video.script' },
  { id: 'motion.explainer' },
  { id: 'element-create.image' },
  { id: 'element-create.image.search' },
  { id: 'element-create.video.search' },
  { id: 'element-create.audio' },
  { id: 'element-create.chart' },
  { id: 'element-create.custom' },
  { id: 'element-create.diagram' },
  { id: 'element-create.figure' },
  { id: 'element-create.form' },
  { id: 'element-create.game' },
  { id: 'element-create.quiz' },
  { id: 'element-create.simulation' },
  { id: 'element-create.table' },
];

/** The call with this id, or the one that had it earlier. */
export function aiCall(id: string): AiCall | undefined {
  // Current ids are searched through the whole list before any older one. If an earlier entry
  // listed "doc.define" as legacy, the call that has this id now would still be found. An unknown
  // id gives undefined, which callers must handle.
  return AI_CALLS.find((call) => call.id === id) ?? AI_CALLS.find((call) => call.legacy?.includes(id));
}
