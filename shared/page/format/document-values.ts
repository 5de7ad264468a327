// The values that a document and the blocks in it can carry, each list in the order in which they are offered.
// A size, an orientation or a mode outside its list counts as the default; a margin is any CSS length.

export const DOC_MODES = ['pageless', 'paged'] as const;
export const DOC_PAGE_SIZES = [
  'letter',
  'a4',
  'legal',
  'a3',
  'a5',
  'b5',
  'tabloid',
  'statement',
  'executive',
  'folio',
] as const;
export const DOC_PAGE_ORIENTATIONS = ['portrait', 'landscape'] as const;
export const DOC_PAGE_MARGINS = ['0.5in', '0.75in', '1in', '1.5in'] as const;
export const DOC_LINE_SPACINGS = ['1', '1.15', '1.5', '2'] as const;
export const DOC_TEXT_WIDTHS = ['narrow', 'medium', 'wide', 'full'] as const;
export const DOC_LOOKS = ['docs', 'modern'] as const;
export const DOC_HEADING_NUMBERING = ['off', 'decimal', 'legal'] as const;

/** What holds where the attribute is absent. */
export const DOC_DEFAULTS = {
  mode: 'pageless',
  pageSize: 'letter',
  orientation: 'portrait',
  margin: '1in',
  columnGap: '0.5in',
  lineSpacing: '1.15',
  objectFlow: 'break',
} as const;

/** The painted covers, then the one that shows a picture. */
export const DOC_COVERS = ['dawn', 'sea', 'meadow', 'sand', 'tide', 'ember', 'dusk'] as const;
export const DOC_COVER_IMAGE = 'image';
export const DOC_COVER_VALUES = [...DOC_COVERS, DOC_COVER_IMAGE] as const;

export const DOC_LIST_FORMATS = [
  'decimal',
  'lower-alpha',
  'upper-alpha',
  'lower-roman',
  'upper-roman',
] as const;
export const DOC_OBJECT_FLOWS = ['inline', 'wrap-left', 'wrap-right', 'break', 'break-all'] as const;
export const DOC_OBJECT_ALIGNS = ['left', 'center', 'right'] as const;
export const DOC_BREAKS = ['page', 'column'] as const;
export const DOC_CAPTIONS = ['figure', 'table'] as const;
export const DOC_FIELDS = ['page', 'pages', 'page-of', 'number-of'] as const;
export const DOC_COLUMN_COUNTS = ['2', '3'] as const;
export const DOC_COLUMN_GAPS = ['0.25in', '0.5in', '0.75in'] as const;

/** How a grid shows a number. */
export const GRID_NUMBER_FORMATS = [
  'plain',
  'integer',
  'decimal',
  'thousands',
  'percent',
  'currency',
  'date',
  'time',
  'datetime',
  'text',
] as const;

export type DocMode = (typeof DOC_MODES)[number];
export type DocPageSize = (typeof DOC_PAGE_SIZES)[number];
export type DocPageOrientation = (typeof DOC_PAGE_ORIENTATIONS)[number];
export type DocCover = (typeof DOC_COVER_VALUES)[number];
export type GridNumberFormat = (typeof GRID_NUMBER_FORMATS)[number];
