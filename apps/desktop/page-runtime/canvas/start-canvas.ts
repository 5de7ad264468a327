/**
 * Joins the layer that places objects to the core of the runtime: what the core asks of it, and what it listens for. The
 * start calls it before the presses are listened for.
 */
import { provideToHistory } from '../core/history/layers.ts';
import { provideCanvas } from '../core/neighbours/canvas.ts';
import { isTextLeafBlock } from '../editing/session/text-hosts.ts';
import { installArrangeCommands, pictureIn } from './arranging/arrange-commands.ts';
import { installGroupMembers } from './arranging/group-members.ts';
import { canGroup, canUngroup } from './arranging/groups.ts';
import { isZOrderable, stackOnTop, zOrderState } from './arranging/stacking.ts';
import { installBoxClipboard } from './deck/box-clipboard.ts';
import { installBoxSteps } from './deck/box-steps.ts';
import { boxLines, boxTextHost, deckTextBodyFor } from './deck/box-text.ts';
import { installDeckMotion } from './deck/motion-commands.ts';
import { installPlaceholders } from './deck/placeholders.ts';
import { installSlidePresses } from './deck/slide-presses.ts';
import { sizeForContract, sizeOnScreen, sizeOnSlide } from './deck/slide-units.ts';
import { installStartHold } from './deck/start-hold.ts';
import { installDeckTheme, type RecolourPlace, swapRecolourPlaces } from './deck/theme.ts';
import { installDeckOperations } from './deck-operations.ts';
import { applyDeckPaging, refreshDeckShell, resolveDeckShell, stagePartOf } from './deck-shell.ts';
import { createBoxDrag } from './dragging/box-drag.ts';
import { createFlowReorderDrag, dragState } from './dragging/flow-drag.ts';
import { startDragging } from './dragging/start-dragging.ts';
import { drawCanvas } from './drawing/open-drawing.ts';
import { keepDrawingOpen } from './drawing/reporting.ts';
import { installDrawings } from './drawing/start-drawing.ts';
import { applyInsertGeometry } from './inserting/canvas-placement.ts';
import { installInserting } from './inserting/start-inserting.ts';
import { coordinateOwnerFor, isCoordinateContainer } from './layout/coordinate-owner.ts';
import {
  caretObjectClickTarget,
  caretObjectFor,
  elementRootOf,
  insideInteractiveElement,
  isInteractiveObject,
  isObjectUsePress,
} from './layout/document-objects.ts';
import { enteredGroup } from './layout/entered-group.ts';
import { clampToCoordinateBox } from './layout/hover-frame.ts';
import { isAbsolutelyPositioned, isBlockLevelUnit } from './layout/placement-tests.ts';
import { contractProfileFor, docContextFor } from './layout-contexts.ts';
import { clearEndHandles } from './lines/end-handles.ts';
import { installLines } from './lines/start-lines.ts';
import { installBoxKeys } from './placing/box-keys.ts';
import { movedAmong } from './placing/connector-follow.ts';
import { clearSnapGuides, renderGroupSnapGuides } from './placing/guides.ts';
import { installHandles } from './placing/handles.ts';
import { commitAbsoluteMove, composeTranslate, readInlineTransform, roomToMove } from './placing/move.ts';
import { rotatedBoxGeometry } from './placing/rotation.ts';
import { installStudio } from './studio/start-studio.ts';

/** What the core asks about a page's layout. */
export function provideLayout(): void {
  // Only references are handed over, along with two small closures, and this function itself reads
  // nothing from the page. So it can run before there is a page to ask about, as in the placing
  // tests, which call it once ahead of the first frame. The names are the ones under which the
  // core asks, so renaming a function in its own file means keeping its key here.
  provideCanvas({
    contractProfileFor,
    docContextFor,
    elementRootOf,
    coordinateOwnerFor,
    isCoordinateContainer,
    clampToCoordinateBox,
    isObjectUsePress,
    insideInteractiveElement,
    isInteractiveObject,
    caretObjectClickTarget,
    caretObjectFor,
    isTextLeafBlock,
    // Also false for an element without a contract profile: the optional chaining gives undefined
    // there, which is not 'element'.
    inElementPage: (el) => contractProfileFor(el)?.selectionUnit === 'element',
    enteredGroup,
    drawCanvas,
    keepDrawingOpen,
    boxLines,
    boxTextHost,
    deckTextBodyFor,
    sizeForContract,
    sizeOnSlide,
    sizeOnScreen,
    isBlockLevelUnit,
    isAbsolutelyPositioned,
    createBoxDrag,
    createFlowReorderDrag,
    // Asked anew at each call, since dragState is a live import whose value can change after this
    // has run. Listing the value instead would fix the answer at what it was when the layout was
    // provided, and a drag that began later would go unnoticed.
    flowDragRuns: () => dragState !== null,
    rotatedBoxGeometry,
    isZOrderable,
    zOrderState,
    stackOnTop,
    canGroup,
    canUngroup,
    readInlineTransform,
    composeTranslate,
    movedAmong,
    pictureIn,
    roomToMove,
    commitAbsoluteMove,
    renderGroupSnapGuides,
    clearSnapGuides,
    clearEndHandles,
    applyInsertGeometry,
    resolveDeckShell,
    refreshDeckShell,
    stagePartOf,
    applyDeckPaging,
  });
}

/**
 * Runs the installers one after the other and catches nothing: if one throws, those after it and
 * the registration with the history do not happen. It does not call provideLayout, which is a step
 * of its own for the caller. Listeners on the same target run in the order in which they were
 * added, so look at what two installers listen for before swapping them.
 */
export function startCanvas(): void {
  installHandles();
  installBoxKeys();
  installArrangeCommands();
  installGroupMembers();
  installDeckOperations();
  installDeckMotion();
  installStartHold();
  installPlaceholders();
  installBoxSteps();
  installSlidePresses();
  installBoxClipboard();
  installDeckTheme();
  installDrawings();
  installLines();
  installInserting();
  startDragging();
  installStudio();
  // The swap is handed to the history as a function, so the history can recolour places without
  // importing the deck's theme.
  provideToHistory({
    // The cast checks nothing at run time: the places must already have the shape of RecolourPlace
    // when the history passes them in. The side goes through as it comes.
    swapRecolourPlaces: (places, side) => swapRecolourPlaces(places as RecolourPlace[], side),
  });
}
