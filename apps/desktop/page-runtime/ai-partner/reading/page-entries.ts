/** The page as Vyr reads it: one entry for each block of text and each object, in the notation of suggestions. */

export interface PageEntry {
  el: HTMLElement;
  /** A list item with a list inside has several lines. */
  line: string;
  list: boolean;
  heading: boolean;
  /** What stands before each line inside a quotation or a callout. */
  quote?: string;
}
