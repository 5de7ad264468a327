/** Joins slides, grids and drawings to everything that puts something new into the page. */

import { sendContentChanged } from '../../core/frame/content-report.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { provideInsertSpaces } from '../../editing/caret/inserted-blocks.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { isZOrderable, stackOnTop } from '../arranging/stacking.ts';
import { applyInsertGeometry, canvasBoxPlacement } from './canvas-placement.ts';
import { INSERT_COMMANDS } from './insert-commands.ts';
import { insertIntoPage, placeBlockOnCoordinatePage } from './insert-into-page.ts';
import {
  canvasInsertTarget,
  contextInside,
  contractInsertTarget,
  insertingAt,
  insertLandsAtCaret,
  insertSlide,
  insertsOutOfSight,
  stampContractUnit,
} from './insert-spaces.ts';
import { aspectOfPicture, defaultMediaRect } from './media-rectangle.ts';
import { sizeImageBlockToAspect } from './picture-sizing.ts';

export function installInserting(): void {
  registerToolbarCommands(INSERT_COMMANDS);
  provideInsertSpaces({
    placeBlockOnCoordinatePage,
    insertIntoPage,
    canvasInsertTarget,
    canvasBoxPlacement,
    stampContractUnit,
    atMediaPlace,
    insertsOutOfSight,
    sizeInsertedBlock,
  });
}

/** On a slide or a grid a block has its place by now; a picture's block takes the form of the picture. */
function sizeInsertedBlock(el: HTMLElement): void {
  applyInsertGeometry(el);
  if (isZOrderable(el)) stackOnTop([el]);
  const picture = el.localName === 'figure' ? el.querySelector<HTMLImageElement>(':scope > img') : null;
  if (!picture) return;
  sizeImageBlockToAspect(picture, el, () => {
    if (el.isConnected) sendContentChanged(buildCssSelector(el), { machine: true, elements: [el] });
  });
}

function atMediaPlace(command: string, value: string, insert: (isPlaced: boolean) => void): void {
  // A sound has no form of its own.
  if (insertLandsAtCaret() || command === 'insertAudio') {
    insert(false);
    return;
  }
  const slide = canvasInsertTarget();
  if (slide) {
    const place = { ...insertSlide, el: slide, around: slide.getBoundingClientRect() };
    void defaultMediaRect(slide, command, value).then((rect) => {
      if (slide.isConnected) insertingAt(rect, () => insert(true), place);
    });
    return;
  }
  const grid = contractInsertTarget();
  if (!grid || contextInside(grid)?.profile.coordinate !== 'grid-cells') insert(false);
  // On a grid the picture's form decides how many cells it takes.
  else void aspectOfPicture(value).then(() => insert(true));
}
