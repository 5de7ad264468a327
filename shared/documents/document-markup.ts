// What a document's markup says beyond plain HTML, by name. The saved attributes are part of the file format; those that
// begin "data-lxp-" are the layout of the moment and never leave the frame.

// On the document's root.
export const DOC_ATTR = 'data-lx-doc';
export const DOC_MODE_ATTR = 'data-lx-doc-mode';
export const PAGE_SIZE_ATTR = 'data-lx-page-size';
export const PAGE_ORIENTATION_ATTR = 'data-lx-page-orientation';
export const PAGE_MARGIN_ATTR = 'data-lx-page-margin';
/** The paper's own colour, as "#" and six digits. */
export const PAGE_COLOR_ATTR = 'data-lx-page-color';
/** The words that stand behind every page. */
export const WATERMARK_ATTR = 'data-lx-watermark';
export const LINE_NUMBERS_ATTR = 'data-lx-line-numbers';
export const DOC_COVER_ATTR = 'data-lx-doc-cover';
/** The cover that is folded away. */
export const DOC_COVER_HIDDEN_ATTR = 'data-lx-doc-cover-hidden';
/** The picture of an "image" cover, relative to the page. */
export const DOC_COVER_SRC_ATTR = 'data-lx-doc-cover-src';
/** How that picture lies in its band: its place in percent and its zoom, as in "50 50 100". */
export const DOC_COVER_FRAME_ATTR = 'data-lx-doc-cover-frame';

// On a tab.
export const DOC_TAB_ATTR = 'data-lx-doc-tab';
export const PAGE_NUMBERING_ATTR = 'data-lx-page-numbering';
export const PAGE_NUMBER_FORMAT_ATTR = 'data-lx-page-number-format';
export const FIRST_PAGE_DIFFERENT_ATTR = 'data-lx-first-page-different';

// In a tab.
export const DOC_HEADER_ATTR = 'data-lx-doc-header';
export const DOC_FOOTER_ATTR = 'data-lx-doc-footer';
export const FIELD_ATTR = 'data-lx-field';
/** On a field: the `id` of what it tells about. */
export const FIELD_REF_ATTR = 'data-lx-ref';
export const BREAK_ATTR = 'data-lx-break';
export const COLUMNS_ATTR = 'data-lx-doc-columns';
export const COLUMN_GAP_ATTR = 'data-lx-column-gap';
export const COLUMN_RULE_ATTR = 'data-lx-column-rule';
export const CAPTION_ATTR = 'data-lx-caption';
export const TOC_ATTR = 'data-lx-toc';
export const TOC_LEVEL_ATTR = 'data-lx-toc-level';
export const BOOKMARK_ATTR = 'data-lx-anchor';
export const BOOKMARK_LABEL_ATTR = 'data-lx-anchor-label';
/** On the mark of a footnote in the text; its value is the note's. */
export const FOOTNOTE_ATTR = 'data-lx-fn';
export const FOOTNOTES_ATTR = 'data-lx-footnotes';
export const FOOTNOTE_NOTE_ATTR = 'data-lx-fn-note';

// The layout of the moment.
export const PAGE_GAP_ATTR = 'data-lxp-page-gap';
export const PAGE_FILL_ATTR = 'data-lxp-page-fill';
/** On a running copy of a header or footer, with which of them it is. */
export const RUNNING_ATTR = 'data-lxp-running';
/** On a tab: how many pages it had when it was last laid out. */
export const PAGE_COUNT_ATTR = 'data-lxp-page-count';
/** On a tab: how high the margins are in which its header and footer don't fit otherwise. */
export const HEADER_ROOM_ATTR = 'data-lxp-header-room';
export const FOOTER_ROOM_ATTR = 'data-lxp-footer-room';
/** On a tab whose text runs from edge to edge of a phone, though the document has pages. */
export const FLOWS_ATTR = 'data-lxp-flows';
/** On the part of a column section behind a page end: the element id of the section that it continues. */
export const COL_SPLIT_ATTR = 'data-lxp-col-split';
export const ON_STAGE_ATTR = 'data-lxp-on-stage';
/** On the place that somebody has just gone to by a link. */
export const LANDED_ATTR = 'data-lxp-landed';
