/**
 * Stands on the answer when the zip lacks files or folders, and says how many: those that may not be read on the computer that
 * packs it, and those whose names other systems don't take.
 */
export const PARTLY_HEADER = 'X-Export-Partly';
