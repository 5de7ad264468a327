/**
 * The start of the page runtime, the script that runs in every document frame before the page's own scripts. It says
 * in which order things are installed and nothing else: what is installed first hears events and messages first.
 */
import { installAiConnection } from './ai-partner/ai-connection.ts';
import { startAiPartner } from './ai-partner/start-ai-partner.ts';
import { startCanvas } from './canvas/start-canvas.ts';
import { startCharts } from './charts/start-charts.ts';
import { installAiLocks } from './core/ai-edits/ai-locks.ts';
import { installElementEdits } from './core/ai-edits/element-edit.ts';
import { installRangeEdits } from './core/ai-edits/range-edit.ts';
import { installAutoLoop } from './core/auto-loop/page-inspection.ts';
import { installLockBadges } from './core/collaboration/lock-badges.ts';
import { installNewContent } from './core/collaboration/new-content.ts';
import { installRemoteCursors } from './core/collaboration/remote-cursors.ts';
import { frameStanding } from './core/collaboration/report-stamp.ts';
import { COMMENT_COMMANDS, installCommentKey } from './core/comments/comment-commands.ts';
import { installCommentMarks } from './core/comments/comment-marks.ts';
import { installCommentPlaces } from './core/comments/comment-places.ts';
import { installCommentWidget } from './core/comments/comment-widget.ts';
import { drawsItself } from './core/frame/drawing-scripts.ts';
import { installFirstPicture } from './core/frame/first-picture.ts';
import { installFrameLog } from './core/frame/frame-log.ts';
import { __EDITOR_MODE_DETECT__, readFrameMode, servedRevision } from './core/frame/frame-state.ts';
import { installHostLeft } from './core/frame/host-left.ts';
import { installHostLink, postToHost } from './core/frame/host-link.ts';
import { installPageRelays, installPopoverKeys, installShortcutsKey } from './core/frame/page-relays.ts';
import { installReadingPlace } from './core/frame/reading-place.ts';
import { installScriptErrors } from './core/frame/script-errors.ts';
import { installShellSettings } from './core/frame/shell-settings.ts';
import { installHistoryChrome } from './core/history/editor-chrome.ts';
import { installUndoHistory } from './core/history/undo-history.ts';
import { installHoverChrome } from './core/hover/hover-watch.ts';
import { installEventAttributeStrip } from './core/hygiene/event-attributes.ts';
import { installHoverRules } from './core/hygiene/hover-rules.ts';
import { watchLinks } from './core/hygiene/link-watch.ts';
import { installPageKeys } from './core/hygiene/page-keys.ts';
import { installPageListenerWatch } from './core/hygiene/page-listeners.ts';
import { installPageObservers } from './core/hygiene/page-observers.ts';
import { whenParsed } from './core/hygiene/page-watch.ts';
import { installPictureFallback } from './core/hygiene/picture-fallback.ts';
import { installDrawnNames } from './core/identity/drawn-names.ts';
import { assignElementIdsOnLoad, repairSlideMarkersOnLoad } from './core/identity/ids-on-load.ts';
import { takeOutline } from './core/identity/source-ids.ts';
import { installTextSelectionReport } from './core/input/caret-reports.ts';
import { installPointerAndKeys } from './core/input/pointer-and-keys.ts';
import { installTypingSigns } from './core/input/typing-signs.ts';
import { installViewZoom } from './core/input/view-zoom.ts';
import { installGenerationLock, installGenLockBlockers } from './core/locks/generation-lock.ts';
import { installPlayObjects, setPlayEdit } from './core/locks/play-edit.ts';
import { installPlayedArrivals } from './core/locks/played-arrivals.ts';
import { installReadOnly } from './core/locks/read-only-mode.ts';
import { forSeveral, MULTI_COMMANDS } from './core/multi-selection/multi-commands.ts';
import { installSelectModes } from './core/multi-selection/select-modes.ts';
import { installPlaceholderRelease } from './core/selection/deck-placeholder.ts';
import { installSelectionMessages } from './core/selection/element-selection.ts';
import { initDiscoverability } from './core/teaching/discover-hint.ts';
import { installIntroTry } from './core/teaching/intro-try.ts';
import { installDocumentHints } from './core/teaching/new-document.ts';
import { installSpotlight } from './core/teaching/spotlight-request.ts';
import { installReadingOn } from './core/touch/reading-on.ts';
import { installTouchGestures } from './core/touch/touch-gestures.ts';
import { startDocumentPresses, startDocuments } from './documents/start-documents.ts';
import { startEditing } from './editing/start-editing.ts';
import { BLOCK_COMMANDS } from './editing/toolbar/block-commands.ts';
import { registeredCommands, registerToolbarCommands } from './editing/toolbar/dispatcher.ts';
import { formatSelection } from './editing/toolbar/format-command.ts';
import { startSheetPresses, startSheets } from './sheets/start-sheets.ts';

// Comes before the branch on __EDITOR_MODE_DETECT__ below, which the same module exports: that
// branch is taken once, while the script starts, so a mode read later would not bring the editor
// in.
readFrameMode();
// The link has to stand before the first postToHost, which an editing frame reaches a few lines
// further down.
installHostLink();
installFrameLog();
installTypingSigns();
if (__EDITOR_MODE_DETECT__) {
  // Sent before any editing part is installed, so the host hears of the start ahead of
  // frame:ready; a preview skips it.
  postToHost('frame:begun');
  startEditor();
}
// From here on both modes run the same installers. In an editing frame they come after all of
// startEditor, so on a shared target and phase their listeners hear an event after those the
// editor added while starting.
installTextSelectionReport();
installPageRelays();
installFirstPicture();
// The facts are gathered inside the callback, not when it is handed over. registeredCommands()
// therefore comes after startEditor has registered its tables, and the host gets them in the list;
// in a preview none of those registrations has run.
whenParsed(() =>
  postToHost('frame:ready', {
    ...frameStanding(),
    commands: registeredCommands(),
    revision: servedRevision(),
    isDrawn: drawsItself(),
  }),
);

/** In a plain preview none of this runs: the page is only looked at, and nothing touches it. */
function startEditor(): void {
  takeOutline();
  installDrawnNames();
  installHostLeft();
  installPlayObjects();
  installPlayedArrivals();
  installPopoverKeys();
  // The locks go in before startEditing and the pointer and key handlers. A listener of theirs on
  // the same target and phase thus runs first and can stop an event; installed later, it would
  // come when editing had already acted.
  installReadOnly();
  installGenerationLock();
  installGenLockBlockers();

  installHoverRules();

  startAiPartner();
  startEditing();
  // Two commands with a fixed value each, rather than one that switches: a repeated playEdit asks
  // for true again and can't turn the mode off by accident.
  registerToolbarCommands({ playEdit: () => setPlayEdit(true), playDone: () => setPlayEdit(false) });
  registerToolbarCommands(MULTI_COMMANDS);
  registerToolbarCommands(COMMENT_COMMANDS);
  // Both BLOCK_COMMANDS entries must exist: the `!` silences the compiler, so a renamed entry
  // would reach forSeveral as undefined. The two list commands share one handler, formatSelection.
  registerToolbarCommands(
    forSeveral({
      setBlockType: BLOCK_COMMANDS.setBlockType!,
      insertChecklist: BLOCK_COMMANDS.insertChecklist!,
      insertUnorderedList: formatSelection,
      insertOrderedList: formatSelection,
    }),
  );
  // Sheets and documents start in two steps. Their presses go in here, ahead of the general
  // pointer and key handling, so that they hear a press first; the rest follows further down with
  // startSheets and startDocuments. Joining the steps would change who gets a press first.
  startSheetPresses();
  startDocumentPresses();
  installPointerAndKeys();
  installTouchGestures();
  installReadingOn();
  installReadingPlace();
  installHoverChrome();
  installSelectionMessages();
  installSelectModes();
  installViewZoom();
  installPlaceholderRelease();
  installUndoHistory();
  installHistoryChrome();
  installNewContent();
  installRemoteCursors();
  installLockBadges();
  installAiLocks();
  installElementEdits();
  installRangeEdits();
  installAiConnection();
  installShortcutsKey();
  startSheets();
  startCharts();
  startDocuments();
  startCanvas();
  installShellSettings();
  initDiscoverability();
  installSpotlight();
  installDocumentHints();
  installIntroTry();
  installCommentPlaces();
  installCommentMarks();
  installCommentWidget();
  installCommentKey();
  installAutoLoop();
  installScriptErrors();

  // The two steps are handed over as one callback, and their order counts: slide markers are
  // repaired first, so ids are given to a page whose markers have already been put right.
  installEventAttributeStrip(() => {
    repairSlideMarkersOnLoad();
    assignElementIdsOnLoad();
  });
  installPictureFallback();
  whenParsed(watchLinks);

  // What the page's own scripts listen for is watched from here on: none of them has run yet.
  installPageListenerWatch();
  // The page watches stand last in startEditor, so listeners that the installers above add during
  // the start are in place before watching begins. A new editor installer belongs above them.
  installPageKeys();
  installPageObservers();
}
