// A linked value is one fact that stands in several places of a document: its chips share an id, and a change of one
// reaches the others. Two blocks that say the same in two languages are a pair.
//   <span data-lx-var="v-k3f09a2b" data-lx-var-label="Price">120 USD</span>

export const LINKED_VALUE_ATTR = 'data-lx-var';
export const LINKED_LABEL_ATTR = 'data-lx-var-label';
export const PAIR_ATTR = 'data-lx-pair';
/** Two or three small letters. */
export const PAIR_LANGUAGE_ATTR = 'data-lx-pair-lang';
