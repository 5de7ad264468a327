/** Stands on the answer when the zip lacks what may not be read on the computer that packs it. */
export const PARTLY_HEADER = 'X-Export-Partly';
