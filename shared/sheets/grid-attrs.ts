// The attributes that make a table a grid. They are the only storage a spreadsheet has, and whoever reads or writes one
// takes the names from here.

/** `grid` on the table, the others on its cells. */
export const GRID_ATTRS = {
  grid: 'data-lx-grid',
  formula: 'data-lx-grid-formula',
  /** The value behind what the cell shows, where they differ. */
  value: 'data-lx-grid-value',
  error: 'data-lx-grid-error',
} as const;

/** A number format, on a cell or on a column; and how the table is looked at, on the table. */
export const GRID_VIEW_ATTRS = {
  format: 'data-lx-grid-format',
  currency: 'data-lx-grid-currency',
  decimals: 'data-lx-grid-decimals',
  sort: 'data-lx-grid-sort',
  filter: 'data-lx-grid-filter',
  freeze: 'data-lx-grid-freeze',
} as const;

/** On every cell whose content reads as a number. */
export const GRID_NUM_ATTR = 'data-lx-grid-num';

/** Controls inside a cell, which are no content of it. */
export const GRID_CHROME_ATTR = 'data-lx-grid-chrome';

// The runtime's own, never saved.
/** On the row of column letters and on the cells with row numbers. */
export const SHEET_HEAD_ATTR = 'data-lxp-sheet-head';
export const FROZEN_ATTR = 'data-lxp-frozen';
/** On the rows of a long table that are taken out of the layout, and on the row that stands for them. */
export const PARKED_ATTR = 'data-lxp-parked';
export const SPACER_ATTR = 'data-lxp-spacer';
