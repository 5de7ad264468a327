/**
 * Starts text editing in a document frame: installs its listeners, registers its commands, and gives the runtime's core
 * and the undo history what they ask of it.
 */

import { installDeckShell } from '../canvas/deck-shell.ts';
import { provideLayout } from '../canvas/start-canvas.ts';
import { __EDITOR_READONLY } from '../core/frame/frame-state.ts';
import { onHostMessage, postToHost } from '../core/frame/host-link.ts';
import { __asInternal } from '../core/frame/runtime-chrome.ts';
import { provideToHistory } from '../core/history/layers.ts';
import { installEarlyKeys } from '../core/input/early-keys.ts';
import { installWriteAt, writeAt } from '../core/input/write-at.ts';
import { forSeveral } from '../core/multi-selection/multi-commands.ts';
import { provideDocuments } from '../core/neighbours/documents.ts';
import { provideSheets } from '../core/neighbours/sheets.ts';
import { provideTextEditing } from '../core/neighbours/text-editing.ts';
import { installPlaceholderHints } from '../documents/placeholder-hints.ts';
import {
  armDocumentWritingSurface,
  disarmDocumentWritingSurface,
  pruneDocPlaceholders,
} from '../documents/writing-surface.ts';
import { convertBlockTag, resolveBlockTypeTarget, resolveDesiredBlockTag } from './blocks/block-type.ts';
import { nearestListBlock } from './blocks/chosen-blocks.ts';
import { linesOf } from './blocks/selected-blocks.ts';
import { armCaretClearance } from './caret/caret-clearance.ts';
import { installCaretKeep } from './caret/caret-keep.ts';
import {
  caretNeighbourKey,
  installCaretNeighbours,
  isCaretDocumentMat,
  presenceElementFor,
} from './caret/caret-neighbours.ts';
import { installCaretReturn, returnCaret } from './caret/caret-return.ts';
import { checklistBoxAt, toggleChecklistItem } from './caret/checklist-boxes.ts';
import { ensureDocumentCaret, placeInitialCaret } from './caret/document-caret.ts';
import { clearInsertCaret, installInsertCaret } from './caret/insert-caret.ts';
import { markupWithNotes } from './clipboard/copied-notes.ts';
import { noteCopied, noteCut, noteCutStep } from './clipboard/cut-lines.ts';
import { installDraggedWords } from './clipboard/dragged-words.ts';
import { installEquations } from './clipboard/live-equation.ts';
import { installPasteHandler, offerPastesTo } from './clipboard/paste-handler.ts';
import { withCarried } from './clipboard/unheard-paste.ts';
import { handleCodeBlockKey, handleCodeBlockPaste } from './code/code-block.ts';
import { CITATION_COMMANDS } from './document-tools/citations.ts';
import { DICTATION_COMMANDS } from './document-tools/dictation.ts';
import { initDocInsertExtras } from './document-tools/insert-extras.ts';
import { PAGE_NUMBER_COMMANDS } from './document-tools/page-numbers.ts';
import { installSigning, SIGNATURE_COMMANDS } from './document-tools/signing.ts';
import { TASK_COMMANDS } from './document-tools/tasks.ts';
import { WATERMARK_COMMANDS } from './document-tools/watermarks.ts';
import { installKeyHandler, offerKeysTo } from './keys/key-handler.ts';
import { typeText } from './keys/typed-text.ts';
import { __normalizeLinkUrl, linkChipLabel } from './links/link-address.ts';
import { __openEditLinkEditor, installLinkKey, LINK_COMMANDS } from './links/link-dialog.ts';
import { __markFlatLinks, __stampLinkAttrs } from './links/link-look.ts';
import { toggleChosenLines } from './lists/list-toggle.ts';
import { PAINTER_COMMANDS } from './paragraphs/format-painter.ts';
import { PARAGRAPH_COMMANDS, textMenuFor } from './paragraphs/paragraph-commands.ts';
import { __cropTeardown, cropImage, openPictureForCropping } from './pictures/image-cropper.ts';
import { installWritingBesideSuggestions } from './review/beside-suggestions.ts';
import { installFindInPage } from './review/find-in-page.ts';
import { unwrapFindMarks } from './review/find-marks.ts';
import { initMatchSelect, MATCH_COMMANDS } from './review/match-select.ts';
import { initDocProof, PROOF_COMMANDS } from './review/proofing.ts';
import { strikeInstead } from './review/struck-elements.ts';
import { installSuggestionTyping } from './review/suggestion-typing.ts';
import { installSuggestions, SUGGESTION_COMMANDS } from './review/suggestions.ts';
import { editingElement, flushWritingNow, setSavedRange } from './session/editing-state.ts';
import { passOver, typing } from './session/live-typing.ts';
import { installSelectionMemory } from './session/selection-memory.ts';
import { caretContextFor, isCaretTextHost, rimUnitOf } from './session/text-hosts.ts';
import { rangeAtTextOffset, textOffsetAt } from './session/text-offsets.ts';
import { besideTyping, forgetEditing, startTextEditing, stopTextEditing } from './session/text-session.ts';
import { installTypingPreferences } from './session/typing-preferences.ts';
import { installWordPress, openPicturesWith, openTextAt } from './session/word-press.ts';
import { CELL_FORMAT_COMMANDS } from './tables/cell-formats.ts';
import { installEvenRows } from './tables/even-rows.ts';
import { GRID_COMMANDS } from './tables/grid-commands.ts';
import { grids } from './tables/grid-neighbour.ts';
import { insertPageBlock, insertRule } from './tables/page-block.ts';
import { gridCellOf } from './tables/table-cells.ts';
import { TABLE_COMMANDS } from './tables/table-commands.ts';
import { BLOCK_COMMANDS } from './toolbar/block-commands.ts';
import { COPY_COMMANDS } from './toolbar/copied-elements.ts';
import { applyToolbarAction, registerToolbarCommands } from './toolbar/dispatcher.ts';
import { ELEMENT_COMMANDS } from './toolbar/element-commands.ts';
import { LOOK_COMMANDS } from './toolbar/element-look.ts';
import { EQUATION_COMMANDS } from './toolbar/equation-commands.ts';
import { installFormattingReport, queryFormattingState } from './toolbar/formatting-report.ts';
import { applyGalleryConfig, rehydrateBookingWidgets } from './toolbar/gallery-and-booking.ts';
import { pasteHere, TEXT_COMMANDS } from './toolbar/insert-text.ts';
import { installNextLetters } from './toolbar/next-letters.ts';
import { installObjectKeys } from './toolbar/object-keys.ts';
import { applyImageSrc } from './toolbar/picture-source.ts';
import { installSizeWhereLeft, SIZE_COMMANDS } from './toolbar/size-where-left.ts';
import { FONT_PREVIEW_COMMANDS, installFontPreview, unwrapFontPreview } from './words/font-preview.ts';

/** Whoever stays after all writes on as before. */
const GOES_WITHIN_MS = 5000;
/**
 * Control and Meta go down before the R does, so acting on them sends the typed letters one key
 * earlier than the reload. Other shortcuts with these keys, such as Ctrl+B, send them too, which
 * costs no more than an early emit.
 */
const RELOADING_KEYS: ReadonlySet<string> = new Set(['Control', 'Meta', 'F5']);

/** The browser waits until the page has heard the key, however long a big table takes. */
function reloads({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  // With Shift or Caps Lock the key arrives as a capital R, hence the lower case. F5 counts with
  // or without a modifier.
  return key === 'F5' || ((ctrlKey || metaKey) && key.toLowerCase() === 'r');
}

/**
 * To be called once for a page, and before its load event. The window listeners added below are
 * new functions at each call, so a second call would not replace them but run them twice. The core
 * and the history get their functions before the toolbar messages and the key handlers are
 * connected, as those may lead back into them.
 */
export function startEditing(): void {
  // Both states are handed over as functions because they change while the page lives. A plain
  // value would stay at what it was when the frame started.
  const caretKeep = installCaretKeep({
    editing: () => editingElement,
    engage(target) {
      // A session can still name the target although the element is no longer editable. Comparing
      // the element alone would then leave the caret in a text that takes no letters, so the
      // session is started again.
      if (editingElement !== target || target.getAttribute('contenteditable') !== 'true') {
        startTextEditing(target, { quiet: true, keepCaret: true });
      }
      // Starting can end with another element in the session than the one asked for, or with none.
      // The writing goes to where the session really is, and to the target only when there is no
      // session.
      writeAt(editingElement ?? target);
    },
    readonly: () => __EDITOR_READONLY,
  });

  provideTextEditing({
    // What is wrapped in an arrow here is read anew at each call. Passing editingElement itself
    // would hand over the null or the element of this moment.
    editingElement: () => editingElement,
    // The cast checks nothing at run time, so whoever calls this must bring an HTML element.
    startTextEditing: (host, options) => startTextEditing(host as HTMLElement, options),
    openTextAt,
    stopTextEditing,
    besideTyping,
    passOver,
    // Without a typing session there is nothing to tell, and the call does nothing.
    tellTyped: () => typing?.emit(),
    // The core can only clear the saved range through this, not put another in its place.
    dropSavedRange: () => setSavedRange(null),
    isCaretTextHost,
    caretContextFor,
    isCaretDocumentMat,
    presenceElementFor,
    checklistBoxAt,
    toggleChecklistItem,
    textMenuFor,
    returnCaret,
    clearInsertCaret,
    linkChipLabel,
    __openEditLinkEditor,
    __markFlatLinks,
    __normalizeLinkUrl,
    __stampLinkAttrs,
    // Called without a session too, so rimUnitOf has to take null.
    editingRimUnit: () => rimUnitOf(editingElement),
    ensureDocumentCaret,
    restoreKeptCaret: () => caretKeep.restoreNow(),
    // Answers true as long as the cropper holds a teardown, read at the time of the question.
    cropClosing: () => __cropTeardown !== null,
    queryFormattingState,
    applyToolbarAction,
    nearestListBlock,
    toggleChosenLines,
    linesOf,
    resolveBlockTypeTarget,
    resolveDesiredBlockTag,
    convertBlockTag,
    strikeInstead,
    markupWithNotes,
    withCarried,
    noteCopied,
    // Inside the method, noteCut is the imported function and not the method itself, since a
    // shorthand method does not bind its own name. Renaming the import without the call, or
    // turning this into a named function expression, would break that or make it call itself. The
    // lines are noted before the step.
    noteCut() {
      noteCut();
      noteCutStep();
    },
  });
  // Undo and redo change the page beneath a running session. These functions let the history work
  // beside the typing, begin a new baseline, forget the session, take out find marks and font
  // previews, and turn a caret into a text offset and back.
  provideToHistory({
    besideTyping,
    // The next typing step is measured from the text as it stands now. With no session there is no
    // baseline to take.
    restartTypingStep: () => typing?.takeBaseline(),
    forgetEditing,
    unwrapFindMarks,
    unwrapFontPreview,
    textOffsetAt,
    rangeAtTextOffset,
  });
  provideDocuments({ armDocumentWritingSurface, disarmDocumentWritingSurface, pruneDocPlaceholders });
  provideSheets({ gridCellOf });
  provideLayout();

  installFontPreview();
  // All tables are merged into one object, so of two commands with the same name the later one
  // wins without a warning. The entries written out here, such as insertTable, replace those of
  // the tables above them and give way to the tables below. Check for the name before adding a
  // command or moving a line. The tables in forSeveral are wrapped for a selection of several
  // elements; the others are registered as they are.
  registerToolbarCommands({
    ...FONT_PREVIEW_COMMANDS,
    ...TABLE_COMMANDS,
    ...CELL_FORMAT_COMMANDS,
    ...GRID_COMMANDS,
    insertTable: insertPageBlock,
    insertHorizontalRule: insertRule,
    cropImage,
    ...BLOCK_COMMANDS,
    ...SIZE_COMMANDS,
    ...LOOK_COMMANDS,
    ...forSeveral(ELEMENT_COMMANDS),
    ...forSeveral(COPY_COMMANDS),
    ...PARAGRAPH_COMMANDS,
    ...PAINTER_COMMANDS,
    ...SUGGESTION_COMMANDS,
    ...PROOF_COMMANDS,
    ...MATCH_COMMANDS,
    ...SIGNATURE_COMMANDS,
    ...WATERMARK_COMMANDS,
    ...PAGE_NUMBER_COMMANDS,
    ...DICTATION_COMMANDS,
    ...TASK_COMMANDS,
    ...CITATION_COMMANDS,
    ...EQUATION_COMMANDS,
    ...TEXT_COMMANDS,
    ...forSeveral(LINK_COMMANDS),
    applyImageSrc,
    applyGalleryConfig,
    rehydrateBookingWidgets,
  });
  // The shell's toolbar and the core's own calls end in the same function, so a command registered
  // above is open to both.
  onHostMessage('toolbar:action', applyToolbarAction);
  onHostMessage('page:paste', pasteHere);
  // The shell asks for what is still unsent and waits for an answer with the same id, by which it
  // can tell several requests apart.
  onHostMessage('typing:flush', ({ id, isEntryKept }) => {
    // With isEntryKept the open entry of a sheet is left alone, while the other writing is still
    // flushed. Otherwise the entry is told first, so that the flush comes after it.
    if (!isEntryKept) grids.tellSheetEntry();
    flushWritingNow?.();
    // Goes last, once both calls have returned, and also when there was nothing to flush. Left out
    // in that case, the shell would get no answer to its request.
    postToHost('typing:flushed', { id });
  });
  // Whoever reloads right after a key: the last letters go to the shell while it is still there. A fast answer leaves it
  // no time after the page has been told, so they go with the key that may reload.
  addEventListener('beforeunload', () => {
    // The same order as for a flush that the shell asks for: first the sheet's entry, then the
    // writing.
    grids.tellSheetEntry();
    flushWritingNow?.();
    // What is typed until the next page is there, goes letter by letter.
    addEventListener('input', () => flushWritingNow?.(), { signal: AbortSignal.timeout(GOES_WITHIN_MS) });
  });
  // Listens in the capture phase on the window, ahead of handlers further down that could stop the
  // event.
  addEventListener('keydown', ({ key }) => RELOADING_KEYS.has(key) && typing?.emit(), true);
  // Control alone opens many other shortcuts, so a sheet's entry is told only when the reload
  // itself is pressed. For Ctrl+R the letters go with Control and the entry with R; for F5 both go
  // with the one key, the letters first, as that listener was added first.
  addEventListener('keydown', (event) => reloads(event) && grids.tellSheetEntry(), true);

  installSelectionMemory();
  // Scrolling at once overrides a smooth scroll-behavior in the page's own styles. A positive
  // number of pixels moves the view down.
  armCaretClearance(
    document,
    () => editingElement !== null,
    (pixels) => __asInternal(() => document.scrollingElement?.scrollBy({ top: pixels, behavior: 'instant' })),
  );
  // If the page had loaded before this line ran, the listener would not be called and no first
  // caret would be placed.
  addEventListener('load', () => {
    // A document gets its caret when the shell has set it up.
    if (!document.querySelector('[data-lx-doc]')) placeInitialCaret();
  });
  installEarlyKeys(typeText);
  installWriteAt();
  // Before the session closes what loses the keyboard.
  installCaretReturn();
  installSizeWhereLeft();
  // Its blur listener is what closes a session, and listeners on the same target and phase run in
  // the order they were added. That is why the caret return stands above it and must stay there.
  installWordPress();
  // Until an opener is given, a double click on a picture counts as not croppable and goes on to
  // the text around it.
  openPicturesWith(openPictureForCropping);
  installKeyHandler();
  installNextLetters();
  offerKeysTo('code', handleCodeBlockKey);
  offerKeysTo('caret-neighbours', caretNeighbourKey);
  installCaretNeighbours();
  installInsertCaret();
  installLinkKey();
  installObjectKeys();
  installFindInPage();
  installEvenRows();
  installSuggestions();
  installSuggestionTyping();
  installWritingBesideSuggestions();
  initDocProof();
  initMatchSelect();
  installSigning();
  initDocInsertExtras();
  installPasteHandler();
  installDraggedWords();
  offerPastesTo('code', handleCodeBlockPaste);
  installEquations();
  // Until the shell's first message the default preferences hold. Followers are not called when
  // they join, only with the next message, so one that needs the present state has to ask
  // docTypingPrefsNow.
  installTypingPreferences();
  installFormattingReport();
  installPlaceholderHints();
  installDeckShell();
}
