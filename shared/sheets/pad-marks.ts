// A sheet shows empty rows and cells past its data. They become part of it once something is typed into them; until
// then they carry these marks and are not saved.

export const SHEET_PAD_ATTR = 'data-lxp-pad';
export const SHEET_PADCOL_ATTR = 'data-lxp-padcol';
