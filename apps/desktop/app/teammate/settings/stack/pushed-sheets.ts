// What the page's address and history hold of the sheets that lie over the teammate's screen.

/** The parameter of the address. */
export const SHEET_PARAM = 'sheet';
/** How many entries of the history were added for the stack, up to the one that holds it. */
export const DEPTH_KEY = 'lxSheets';

export function pushedNow(): number {
  return Number(Object(history.state)[DEPTH_KEY]) || 0;
}
