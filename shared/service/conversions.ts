// Files of other programs: as pages beside them, and to look into without opening them. And the small pictures of pages.

export interface ConvertedSheet {
  /** Of the new page. */
  path: string;
  sheets: number;
  keptRows: number;
  totalRows: number;
  /** Some formulas of the workbook came in as their results, which don't follow the figures any more. */
  hasFixedResults?: true;
  /** The workbook hides sheets, columns or rows; the page shows them. */
  showsHidden?: true;
}

/** How far a Word file has come. */
export interface DocConversion {
  phase: 'reading' | 'writing' | 'done' | 'error';
  done: number;
  total: number;
  /** Of the new page, once it is there. */
  path?: string;
  /** What the page hasn't got of the file as it is there. */
  leftOut?: LeftOut[];
  error?: string;
}

/**
 * "pictures" are those of kinds that no browser shows, and "watermark" is one that stands behind every page. Of suggested changes the
 * page has the result, as if all were accepted. "turned": some pages were in landscape, others not, and now all are alike.
 */
export type LeftOut = 'comments' | 'charts' | 'pictures' | 'changes' | 'watermark' | 'turned';

export interface SheetRows {
  /** The names of the columns. */
  header: string[];
  /** A row may be shorter or longer than the header. */
  rows: string[][];
  /** Rows in the file, without the header. */
  total: number;
}

export interface SheetPreview {
  /** The names of all sheets of the workbook. */
  sheets: string[];
  /** The sheet's first rows, each cell as it is shown. */
  rows: string[][];
  /** Rows in the sheet. */
  total: number;
}

export interface DocConversionRoutes {
  /** Begins a job. */
  'POST /files/convert-to-doc': { body: { path: string }; answer: { jobId: string } };
  'GET /files/convert-to-doc/*': { answer: DocConversion };
}

export interface SheetRoutes {
  /** `lang`: the person's language, for amounts that don't say themselves whether "1.200" is more than a thousand. */
  'POST /files/convert-to-sheet': { body: { path: string; lang?: string }; answer: ConvertedSheet };
  'GET /sheet-rows/*': { query: { offset: number; limit: number }; answer: SheetRows };
  /** Of one sheet, counted from 0. */
  'GET /sheet-preview/*': { query: { sheet: number; limit: number; lang?: string }; answer: SheetPreview };
}

export interface ThumbnailRoutes {
  /** A JPEG picture, as a data address. */
  'POST /thumbnails': {
    body: { path: string; content: string; fingerprint: string };
    answer: { thumbnailUrl: string };
  };
}
