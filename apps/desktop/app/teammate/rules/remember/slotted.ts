// A sentence with places that can be chosen: "From now on, send [invoices] from Taxes to [Ben]".

export type SentencePart = { text: string } | { slot: SlotName };
export type SlotName = 'what' | 'folder' | 'who';

/** Nobody sees it, and no text has one. */
const MARK = '\u2063';
const SLOTS: Record<string, SlotName> = { W: 'what', F: 'folder', P: 'who' };

/** What stands in the sentence for its places. */
export const SLOT_MARKS = { what: `${MARK}W${MARK}`, folder: `${MARK}F${MARK}`, who: `${MARK}P${MARK}` };

export function slotted(sentence: string): SentencePart[] {
  return sentence
    .split(/(\u2063[WFP]\u2063)/)
    .filter(Boolean)
    .map((text) => (/^\u2063[WFP]\u2063$/.test(text) ? { slot: SLOTS[text[1]!]! } : { text }));
}
