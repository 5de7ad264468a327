/** The words a person is typing, kept while the page around them is replaced by a newer version. */

/** Text editing calls this when typing begins in `el`: its markup now is what later typing is measured against. */
export function noteTypingStart(_el: Element): void {}
