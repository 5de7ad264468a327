import type { CANVAS_COMMANDS } from './canvas-commands.ts';

/**
 * One command for the document frame, sent on "toolbar:action" by the bars, menus and tools of the shell,
 * and used inside the frame by whatever runs a command by name.
 */
export interface ToolbarAction {
  command: CommandName;
  /** The command's argument: a plain value, a CSS selector, or JSON text. Left out when there is none. */
  value?: string;
  /** CSS selector of the element or table cell that the command aims at; context menus set it. */
  target?: string;
  /** For cell formats: what the format covers. "block" when missing. */
  scope?: CellScope;
  /** Set only by a sender that waits for an answer ("insertGeneratedBlock"). */
  requestId?: string;
}

export type CellScope = 'block' | 'row' | 'column';

/** A text size for what was chosen when the keyboard left the page, wherever the person has pressed since. */
export const SIZE_WHERE_LEFT = 'fontSizeWhereLeft';

/** Joins the selector and the address in the value of "applyImageSrc". */
export const IMAGE_SRC_SEPARATOR = '\u0000';

/**
 * What a bar, a menu or a key can ask of a page, besides what the canvas does. Whoever adds a command names it here;
 * `page-runtime/editing/toolbar` has what runs it.
 */
export const PAGE_COMMANDS = [
  // How words look.
  'bold',
  'italic',
  'underline',
  'strikethrough',
  'superscript',
  'subscript',
  'removeFormat',
  'foreColor',
  'backColor',
  'fontName',
  'fontSize',
  'previewFont',
  'revertFontPreview',
  'docPaintFormat',
  'docChangeCase',
  // How lines and paragraphs stand.
  'setBlockType',
  'justifyLeft',
  'justifyCenter',
  'justifyRight',
  'justifyFull',
  'indent',
  'outdent',
  'insertUnorderedList',
  'insertOrderedList',
  'insertChecklist',
  'setFirstLineIndent',
  'docBorder',
  'docSpacing',
  'docRestartNumbering',
  'docContinueNumbering',
  // Words and keys from elsewhere.
  'insertText',
  'delete',
  'pressKeys',
  'docDictate',
  // What is put into a page.
  'insertHorizontalRule',
  'insertBreak',
  'insertButton',
  'insertQrCode',
  'insertGallery',
  'insertBookingWidget',
  'insertLiveData',
  'insertGeneratedBlock',
  'insertEquation',
  'editEquation',
  'docInsertChip',
  'addLink',
  'editLink',
  'insertLink',
  // Pictures, films and sounds.
  'insertImage',
  'insertVideo',
  'insertAudio',
  'changeMediaSource',
  'applyImageSrc',
  'applyGalleryConfig',
  'cropImage',
  'imageAdjust',
  'imageRotate',
  'imageSwapSrc',
  // Forms.
  'insertInput',
  'insertTextarea',
  'insertCheckbox',
  'insertRadio',
  'insertDropdown',
  'insertDatePicker',
  'insertContactFields',
  'insertAddressUS',
  'insertAddressIntl',
  'updateOptions',
  'editFormField',
  'setFieldRequired',
  'editFormLanding',
  // What is chosen.
  'copyElement',
  'cutElement',
  'pasteElement',
  'duplicateElement',
  'deleteSingleElement',
  'editElementText',
  'copyMulti',
  'cutMulti',
  'deleteMulti',
  'comment',
  'fillColor',
  'borderColor',
  'borderWidth',
  'borderRadius',
  'docObjectFlow',
  'docObjectAlign',
  // Tables and sheets.
  'insertTable',
  'insertRowAbove',
  'insertRowBelow',
  'insertColumnLeft',
  'insertColumnRight',
  'deleteRow',
  'deleteColumn',
  'deleteTable',
  'mergeCells',
  'splitCell',
  'cellFill',
  'cellAlign',
  'cellValign',
  'cellBorderTop',
  'cellBorderRight',
  'cellBorderBottom',
  'cellBorderLeft',
  'cellBorderAll',
  'cellBorderNone',
  'cellWrap',
  'gridPasteText',
  'gridCopy',
  'gridCut',
  'gridInsertFunction',
  'gridSort',
  'gridFilter',
  'gridNumberFormat',
  'gridFreeze',
  'insertSheetChart',
  'updateSheetChart',
  // The document as a whole.
  'docTheme',
  'docPageColor',
  'docCover',
  'insertDocCover',
  'docPageSetup',
  'docColumns',
  'docLineNumbers',
  'docPageNumbers',
  'docWatermark',
  'insertRunningHeader',
  'insertRunningFooter',
  // References.
  'insertContents',
  'insertFootnote',
  'insertCaption',
  'insertBookmark',
  'insertReference',
  'docCite',
  'docCitations',
  'docSetCitations',
  'docListedWorks',
  // Reading over, signing.
  'docWordCount',
  'docTasks',
  'docSelectMatching',
  'docProofread',
  'docProofMark',
  'docProofApply',
  'docProofEnd',
  'docDefine',
  'docSuggesting',
  'docSuggestions',
  'docResolveSuggestions',
  'docRevealSuggestion',
  'insertSignatureLine',
  'openSignature',
  'applySignature',
  'removeSignature',
  // Pages that run.
  'playEdit',
  'playDone',
  'rehydrateBookingWidgets',
] as const;

export type CommandName =
  | (typeof PAGE_COMMANDS)[number]
  | keyof typeof CANVAS_COMMANDS
  | typeof SIZE_WHERE_LEFT
  // The shell keeps these to itself.
  | 'openDatasets'
  | 'openDatasetView';
