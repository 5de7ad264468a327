// The AI calls by their ids, which name them in routing, limits and statistics.

export interface AiCall {
  id: string;
  /** Older ids of the same call. */
  legacy?: string[];
}

export const AI_CALLS: readonly AiCall[] = [
  { id: 'chat.assistant' },
  { id: 'chat.page-edit-inline' },
  { id: 'chat.file-edit' },
  { id: 'doc.proofread' },
  { id: 'doc.define' },
  { id: 'doc.translate' },
  { id: 'doc.cite-lookup' },
  { id: 'image-gen.draw' },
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
  return AI_CALLS.find((call) => call.id === id) ?? AI_CALLS.find((call) => call.legacy?.includes(id));
}
