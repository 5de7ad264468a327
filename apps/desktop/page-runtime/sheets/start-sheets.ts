/** Installs the grids of sheets and documents, in the order in which they hear events. */

/** What must hear a press before the page's own selecting does. */
export function startSheetPresses(): void {}

export function startSheets(): void {}
